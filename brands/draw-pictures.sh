#!/usr/bin/env bash
# Draws the pictures of both brands with ImageMagick. Run it after changing a colour or the wordmark.
set -euo pipefail
cd "$(dirname "$0")"
font=$(fc-match -f '%{file}' 'DejaVu Sans:bold')

# A hang tag with a hole and a barcode: $1 colour, $2 size, $3 target.
tag() {
  convert -size 256x256 xc:none -fill "$1" -draw 'roundrectangle 44,16 212,240 22,22' \
    -fill white -draw 'circle 128,48 128,62' \
    -draw 'rectangle 74,100 84,190 rectangle 92,100 96,190 rectangle 104,100 118,190' \
    -draw 'rectangle 126,100 130,190 rectangle 138,100 148,190 rectangle 156,100 160,190 rectangle 168,100 182,190' \
    -draw 'rectangle 74,204 182,212' -resize "$2" "$3"
}

# A sheet of paper that carries the tag, for documents: $1 colour, $2 target.
paper() {
  tag "$1" 128x128 png:- | convert -size 256x256 xc:none -fill white -stroke '#9AA3AF' -strokewidth 6 \
    -draw 'roundrectangle 36,8 220,248 12,12' png:- -gravity center -composite \
    -define icon:auto-resize=256,64,48,32,16 "$2"
}

# An .icns file is a list of PNG pictures behind a header of type and length.
icns() {
  python3 - "$1" "$2" <<'PY'
import struct, sys
png = open(sys.argv[1], 'rb').read()
entry = b'ic08' + struct.pack('>I', len(png) + 8) + png
open(sys.argv[2], 'wb').write(b'icns' + struct.pack('>I', len(entry) + 8) + entry)
PY
}

draw_icons() {
  tag "$1" 256x256 "$2/icon.png"
  convert "$2/icon.png" -define icon:auto-resize=256,64,48,32,16 "$2/icon.ico"
  icns "$2/icon.png" "$2/icon.icns"
  paper "$1" "$2/project-file.ico"
  paper "$3" "$2/template-file.ico"
}

wordmark() {
  convert -size 480x111 xc:none -font "$font" -fill '#FEA613' -pointsize 74 -gravity center -annotate 0 NORLUNE \
    -strip "$1"
}

mkdir -p brenvik/assets norlune/assets ../src/renderer/public/brand
draw_icons '#2563EB' brenvik/assets '#0F766E'
draw_icons '#B85C00' norlune/assets '#4D4D4D'
wordmark ../src/renderer/public/brand/norlune-logo.png
wordmark norlune/assets/splash-logo.png
wordmark png:- | convert -size 164x314 xc:white \( png:- -resize 140x \) -gravity north -geometry +0+40 -composite \
  -type truecolor BMP3:norlune/assets/installer-sidebar.bmp
wordmark png:- | convert -size 150x57 xc:white \( png:- -resize 120x \) -gravity center -composite \
  -type truecolor BMP3:norlune/assets/installer-header.bmp
{
  echo '/** Drawn by draw-pictures.sh. */'
  echo "export const splashLogoDataUrl ="
  echo "  'data:image/png;base64,$(base64 -w0 norlune/assets/splash-logo.png)'"
} > norlune/splashLogo.ts
rm norlune/assets/splash-logo.png
