/**
 * An invisible owner on top of everything: a dialog without one opens behind our windows. It is
 * shown once, because Windows hides the first window of a process that was started hidden.
 */
export const PREPARATION = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object Text.UTF8Encoding $false
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
[Windows.Forms.Application]::EnableVisualStyles()
$options = $env:VELMORA_DIALOG | ConvertFrom-Json
$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true; Opacity = 0; StartPosition = 'CenterScreen' }
$owner.Show()
$owner.Hide()
`

export const FILE_SCRIPT = `
$dialog = New-Object "Windows.Forms.$($options.dialog)"
if ($options.title) { $dialog.Title = $options.title }
if ($options.folder) { $dialog.InitialDirectory = $options.folder }
$dialog.FileName = $options.name
$dialog.Filter = $options.filter
$dialog.DefaultExt = $options.extension
if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Write($dialog.FileName) }
`

export const FOLDER_SCRIPT = `
$dialog = New-Object Windows.Forms.FolderBrowserDialog
if ($options.title) { $dialog.Description = $options.title }
if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Write($dialog.SelectedPath) }
`

/**
 * The system's own message box cannot name its buttons. Ours is put together first: a button that
 * is not in it yet cannot be given the focus, and the script would end there.
 */
export const MESSAGE_SCRIPT = `
$font = [Drawing.SystemFonts]::MessageBoxFont
$box = New-Object Windows.Forms.Form -Property @{
  Text = $options.title; Font = $font; TopMost = $true; StartPosition = 'CenterScreen'
  FormBorderStyle = 'FixedDialog'; MinimizeBox = $false; MaximizeBox = $false
  AutoSize = $true; AutoSizeMode = 'GrowAndShrink'; Padding = '16,16,16,12'
}
$rows = New-Object Windows.Forms.TableLayoutPanel -Property @{ AutoSize = $true; ColumnCount = 2 }
$icon = switch ($options.type) { 'error' { 'Error' } 'warning' { 'Warning' } default { 'Question' } }
$picture = New-Object Windows.Forms.PictureBox -Property @{ SizeMode = 'AutoSize' }
$picture.Image = [Drawing.SystemIcons]::$icon.ToBitmap()
$text = $options.message
if ($options.detail) { $text += [Environment]::NewLine * 2 + $options.detail }
$label = New-Object Windows.Forms.Label -Property @{
  Text = $text; AutoSize = $true; MaximumSize = '440,0'; UseMnemonic = $false; Margin = '12,6,6,18'
}
$bar = New-Object Windows.Forms.FlowLayoutPanel -Property @{
  AutoSize = $true; Anchor = 'Right'; WrapContents = $false
}
$rows.Controls.Add($picture, 0, 0)
$rows.Controls.Add($label, 1, 0)
$rows.Controls.Add($bar, 1, 1)
$box.Controls.Add($rows)
$script:answer = $options.cancelButton
for ($i = 0; $i -lt $options.buttons.Count; $i++) {
  $button = New-Object Windows.Forms.Button -Property @{
    Text = $options.buttons[$i]; Tag = $i; AutoSize = $true; UseMnemonic = $false
  }
  $button.Add_Click({ $script:answer = $this.Tag; $box.Close() })
  $bar.Controls.Add($button)
  if ($i -eq $options.defaultButton) { $box.AcceptButton = $button; $box.ActiveControl = $button }
  if ($i -eq $options.cancelButton) { $box.CancelButton = $button }
}
[void]$box.ShowDialog($owner)
[Console]::Write($script:answer)
`
