; Runs within this brand's installer, before its shortcuts are made.
!macro BrandInstall
  ; The shortcuts of an earlier product name would be removed here. There has been none yet.
!macroend
