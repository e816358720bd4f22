; A running program is never ended from here: it may hold unsaved work, or be printing.

!define UNATTENDED_WAIT_S 60
!define LOOKS_PER_S 4
!define /math LOOK_EVERY_MS 1000 / ${LOOKS_PER_S}

; Sets the error flag when the program does not end.
!macro WaitForProgram isUnattended
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 /WAIT= $1
  ${If} ${Errors}
    ; Enough for a program that was closed a moment ago.
    StrCpy $1 2
    ${If} ${Silent}
    ${OrIf} ${isUnattended} == 1
      StrCpy $1 ${UNATTENDED_WAIT_S}
    ${EndIf}
  ${EndIf}
  IntOp $1 $1 * ${LOOKS_PER_S}

  DetailPrint "正在等待软件退出…"
  ${Do}
    ClearErrors
    ${IfNotThen} ${FileExists} "${PROGRAM}" ${|} ${Break} ${|}
    ; The file of a running program cannot be opened for writing.
    FileOpen $0 "${PROGRAM}" a
    FileClose $0
    ${IfNotThen} ${Errors} ${|} ${Break} ${|}

    IntOp $1 $1 - 1
    ${If} $1 < 0
    ${AndIfNot} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "${PRODUCT_NAME}正在运行。$\r$\n请先保存工程并关闭软件，再点「重试」。" /SD IDCANCEL IDRETRY`
      SetErrors
      ${Break}
    ${EndIf}
    Sleep ${LOOK_EVERY_MS}
  ${Loop}
!macroend
