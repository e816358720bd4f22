; Each macro sets the error flag when it fails.

!define MOST_TRIES 40
!define TRY_EVERY_MS 250
!define REPLACE_AND_WRITE_THROUGH 9
!define GENERIC_WRITE 0x40000000
!define SHARE_READ_AND_WRITE 3
!define OPEN_EXISTING 3
!define BYTES_PER_MB 1048576

; A virus scanner may hold a fresh file for some seconds.
!macro Insist step
  StrCpy $R0 0
  ${Do}
    ClearErrors
    ${step}
    ${IfNotThen} ${Errors} ${|} ${Break} ${|}
    ${If} $R0 == ${MOST_TRIES}
      SetErrors
      ${Break}
    ${EndIf}
    IntOp $R0 $R0 + 1
    Sleep ${TRY_EVERY_MS}
  ${Loop}
!macroend

; At every moment either the old file or the new one is there.
!macro PutInPlace name
  StrCpy $1 "$newCode\${name}"
  StrCpy $2 "$INSTDIR\${name}"
  !insertmacro Insist `!insertmacro MoveOver1To2`
!macroend

!macro MoveOver1To2
  System::Call "kernel32::MoveFileEx(t r1, t r2, i ${REPLACE_AND_WRITE_THROUGH}) i.r0"
  ${IfThen} $0 == 0 ${|} SetErrors ${|}
!macroend

; A disk that fills up under NSIS ends the installation with a sentence that helps nobody.
!macro RequireSpace section
  SectionGetSize ${section} $0
  IntOp $0 $0 / 1024
  StrCpy $3 $INSTDIR
  System::Call "kernel32::GetDiskFreeSpaceEx(t r3, *l.r1, p 0, p 0) i.r2"
  System::Int64Op $1 / ${BYTES_PER_MB}
  Pop $1
  ${If} $2 <> 0
  ${AndIf} $1 <= $0
    SetErrors
  ${EndIf}
!macroend

; After a power cut a new file may have its name and size, but nothing in it.
!macro WriteCachesToDisk
  StrCpy $0 "\\.\$INSTDIR" 6
  System::Call "kernel32::CreateFile(t r0, i ${GENERIC_WRITE}, i ${SHARE_READ_AND_WRITE}, p 0, i ${OPEN_EXISTING}, i 0, p 0) p.r1"
  System::Call "kernel32::FlushFileBuffers(p r1)"
  System::Call "kernel32::CloseHandle(p r1)"
!macroend

; What older installers have left: they had one place for the code, and one for their new files.
!macro RemoveOldLayout
  Delete "$INSTDIR\app\*.*"
  RMDir /r "$INSTDIR\app\assets"
  RMDir /r "$INSTDIR\app\node_modules"
  RMDir /r "$INSTDIR\app\pages"
  RMDir /r "$INSTDIR\${EXECUTABLE_NAME}.installing"
!macroend
