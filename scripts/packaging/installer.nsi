; The installer of either brand; installer.ts hands over the names and files.
;   /S         without windows; the exit code is 0 only when all is installed
;   /UPDATE    asks nothing, shows its progress and starts the program again
;   /WAIT=n    seconds to wait for a running program's end
;   /D=folder  last, and without quotes

Target amd64-unicode
!if ${COMPRESSION} == none
  SetCompress off
!else
  SetCompressor /SOLID lzma
!endif

!include FileFunc.nsh
!include LogicLib.nsh
!include MUI2.nsh

!define PROGRAM "$INSTDIR\${EXECUTABLE_NAME}.exe"
!define UNINSTALLER "$INSTDIR\Uninstall ${EXECUTABLE_NAME}.exe"

!define NOT_WRITTEN "文件没有写完，可能是磁盘空间不够。请清理磁盘后重新安装。"
!define NOT_REPLACED "有文件没能替换。请重启电脑后重新安装。"
!define NOT_DELETED "有文件没能删除。请重启电脑后再卸载一次。"

!include windowsEntries.nsh
!include runningProgram.nsh
!include programFiles.nsh
!ifdef BRAND_SCRIPT
  !include "${BRAND_SCRIPT}"
!endif

Name "${PRODUCT_NAME}"
OutFile "${OUT_FILE}"
InstallDir "$PROGRAMFILES64\${EXECUTABLE_NAME}"
InstallDirRegKey HKLM "${UNINSTALL_KEY}" InstallLocation
RequestExecutionLevel admin
ManifestDPIAware true
AllowSkipFiles off
BrandingText "${PRODUCT_NAME} ${VERSION}"

Var isUpdate
; Where this version's code goes, and the other place, which an installed version has.
Var newCode
Var oldCode
; The one of the two that the program does not need if the installation ends now.
Var unneeded
; Said with every failure that leaves the installed version as it was.
Var stillThere

!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!ifdef SIDEBAR
  !define MUI_WELCOMEFINISHPAGE_BITMAP "${SIDEBAR}"
  !define MUI_UNWELCOMEFINISHPAGE_BITMAP "${SIDEBAR}"
  !define MUI_HEADERIMAGE
  !define MUI_HEADERIMAGE_RIGHT
  !define MUI_HEADERIMAGE_BITMAP "${HEADER}"
!endif

!define MUI_PAGE_CUSTOMFUNCTION_PRE SkipInUpdate
!define MUI_WELCOMEPAGE_TITLE "欢迎安装$\r$\n${PRODUCT_NAME}"
!define MUI_WELCOMEPAGE_TEXT "即将为这台电脑的所有用户安装 ${VERSION} 版。$\r$\n$\r$\n已有的工程文件、模板和设置都会保留。$\r$\n$\r$\n点「下一步」继续。"
!insertmacro MUI_PAGE_WELCOME
!define MUI_PAGE_CUSTOMFUNCTION_PRE SkipInUpdate
!define MUI_PAGE_CUSTOMFUNCTION_LEAVE RefuseForeignFolder
!insertmacro MUI_PAGE_DIRECTORY
!insertmacro MUI_PAGE_INSTFILES
!define MUI_PAGE_CUSTOMFUNCTION_PRE SkipInUpdate
!define MUI_FINISHPAGE_TITLE "安装完成"
!define MUI_FINISHPAGE_TEXT "以后可以从桌面或开始菜单打开${PRODUCT_NAME}，也可以直接双击工程文件。"
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_TEXT "现在就打开"
!define MUI_FINISHPAGE_RUN_FUNCTION StartProgram
!insertmacro MUI_PAGE_FINISH

!define MUI_WELCOMEPAGE_TITLE "卸载$\r$\n${PRODUCT_NAME}"
!define MUI_WELCOMEPAGE_TEXT "即将从这台电脑上移除软件。$\r$\n$\r$\n工程文件、模板、设置和打印记录都会保留。"
!insertmacro MUI_UNPAGE_WELCOME
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE SimpChinese

VIProductVersion "${VERSION}.0"
VIAddVersionKey /LANG=${LANG_SIMPCHINESE} ProductName "${PRODUCT_NAME}"
VIAddVersionKey /LANG=${LANG_SIMPCHINESE} FileDescription "${DESCRIPTION}"
VIAddVersionKey /LANG=${LANG_SIMPCHINESE} CompanyName "${PUBLISHER}"
VIAddVersionKey /LANG=${LANG_SIMPCHINESE} LegalCopyright "${PUBLISHER}"
VIAddVersionKey /LANG=${LANG_SIMPCHINESE} FileVersion "${VERSION}"
VIAddVersionKey /LANG=${LANG_SIMPCHINESE} ProductVersion "${VERSION}"

; Two at once would write into the same folder, and remove each other's files.
!macro RefuseSecondSetup
  System::Call 'kernel32::CreateMutex(p 0, i 0, t "Global\${APP_ID}.setup") p ?e'
  Pop $0
  ${If} $0 == ${ERROR_ALREADY_EXISTS}
    MessageBox MB_ICONEXCLAMATION "${PRODUCT_NAME}正在安装或卸载，请等它完成。" /SD IDOK
    SetErrorLevel 2
    Quit
  ${EndIf}
!macroend
!define ERROR_ALREADY_EXISTS 183

Function .onInit
  !insertmacro RefuseSecondSetup
  SetShellVarContext all
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 /UPDATE $1
  ${IfNot} ${Errors}
    StrCpy $isUpdate 1
  ${EndIf}
FunctionEnd

Function un.onInit
  !insertmacro RefuseSecondSetup
  SetShellVarContext all
FunctionEnd

Function SkipInUpdate
  ${IfThen} $isUpdate == 1 ${|} Abort ${|}
FunctionEnd

; Below "app" all is replaced and removed, so it must never be somebody else's.
Function RefuseForeignFolder
  ${If} ${FileExists} "$INSTDIR\app"
  ${AndIfNot} ${FileExists} "${PROGRAM}"
  ${AndIfNot} ${FileExists} "${UNINSTALLER}"
  ; All that a first installation leaves when it is killed.
  ${AndIfNot} ${FileExists} "$INSTDIR\app\1\${EXECUTABLE_NAME}.exe"
    MessageBox MB_ICONEXCLAMATION "这个文件夹里已经有别的软件，请另选一个。" /SD IDOK
    Abort
  ${EndIf}
FunctionEnd

; Through the desktop, which gives it the user's rights and data instead of the administrator's.
Function StartProgram
  SetDetailsPrint none
  Exec '"$WINDIR\explorer.exe" "${PROGRAM}"'
FunctionEnd

Function .onInstSuccess
  ${IfThen} $isUpdate == 1 ${|} Call StartProgram ${|}
FunctionEnd

; NSIS calls it when a file could not be written.
Function .onInstFailed
  ; A current folder cannot be removed.
  SetOutPath $WINDIR
  ${If} $unneeded != ""
    RMDir /r $unneeded
    RMDir "$INSTDIR\app"
  ${EndIf}
  ${If} $isUpdate == 1
  ${AndIf} ${FileExists} "${PROGRAM}"
    Call StartProgram
  ${EndIf}
FunctionEnd

!macro StopOnErrors message
  ${If} ${Errors}
    !ifndef __UNINSTALL__
      Call .onInstFailed
    !endif
    MessageBox MB_ICONSTOP|MB_TOPMOST "${message}$stillThere" /SD IDOK
    SetErrorLevel 2
    Quit
  ${EndIf}
!macroend

; A program runs the code in the first of the two places that has its own version's mark.
Function ChoosePlaces
  StrCpy $newCode "$INSTDIR\app\1"
  StrCpy $oldCode "$INSTDIR\app\2"
  ${If} ${FileExists} "${PROGRAM}"
    ; While it is open nobody can hide its version. Without one it is damaged.
    !insertmacro Insist `FileOpen $1 "${PROGRAM}" r`
    !insertmacro StopOnErrors "${NOT_REPLACED}"
    ${GetFileVersion} "${PROGRAM}" $0
    FileClose $1
    ${If} $0 != ""
      StrCpy $stillThere "$\r$\n$\r$\n原来的版本没有变，可以继续使用。"
      ${If} ${FileExists} "$newCode\$0"
        StrCpy $newCode "$INSTDIR\app\2"
        StrCpy $oldCode "$INSTDIR\app\1"
      ${EndIf}
    ${EndIf}
  ${EndIf}
  StrCpy $unneeded $newCode
FunctionEnd

; Nothing of the installed version is touched until its executable is replaced, in one step. From
; then on the new version is the one that starts. So a failure or a kill at any line leaves one.
Section "" ALL_FILES
  Call RefuseForeignFolder
  Call ChoosePlaces
  RMDir /r $newCode
  ClearErrors
  SetOutPath $newCode
  !insertmacro RequireSpace ${ALL_FILES}
  !insertmacro StopOnErrors "${NOT_WRITTEN}"
  File "${PROGRAM_FOLDER}/${EXECUTABLE_NAME}.exe"
  File "${PROGRAM_FOLDER}/LICENSES.txt"
  File /r /x "${WHOLE_MARK}" "${PROGRAM_FOLDER}/app/1/*"
  WriteUninstaller "$newCode\Uninstall ${EXECUTABLE_NAME}.exe"
  File "${PROGRAM_FOLDER}/app/1/${WHOLE_MARK}"
  !insertmacro StopOnErrors "${NOT_WRITTEN}"
  !insertmacro WriteCachesToDisk
  SetOutPath $INSTDIR

  !insertmacro WaitForProgram $isUpdate
  !insertmacro StopOnErrors "软件还在运行，没有安装。"
  !insertmacro PutInPlace "${EXECUTABLE_NAME}.exe"
  !insertmacro StopOnErrors "${NOT_REPLACED}"
  ; When the same version is installed again, both places have its mark now.
  !insertmacro Insist `Delete "$oldCode\${WHOLE_MARK}"`
  !insertmacro StopOnErrors "${NOT_REPLACED}"
  StrCpy $unneeded $oldCode
  StrCpy $stillThere ""

  !insertmacro PutInPlace "Uninstall ${EXECUTABLE_NAME}.exe"
  !insertmacro StopOnErrors "${NOT_REPLACED}"
  !insertmacro PutInPlace LICENSES.txt
  !insertmacro StopOnErrors "${NOT_REPLACED}"
  !ifmacrodef BrandInstall
    !insertmacro BrandInstall
  !endif
  !insertmacro AddWindowsEntries
  !insertmacro StopOnErrors "快捷方式或文件类型没能登记。请暂时退出安全软件后重新安装。"
  RMDir /r $oldCode
  !insertmacro RemoveOldLayout
SectionEnd

; The user's data folder stays: it holds settings, backups and records that are not uploaded yet.
Section Uninstall
  !insertmacro WaitForProgram 0
  !insertmacro StopOnErrors "软件还在运行，没有卸载。"
  !insertmacro Insist `Delete "${PROGRAM}"`
  !insertmacro StopOnErrors "${NOT_DELETED}"
  !insertmacro Insist `RMDir /r "$INSTDIR\app"`
  !insertmacro StopOnErrors "${NOT_DELETED}"
  Delete "$INSTDIR\LICENSES.txt"
  !insertmacro RemoveWindowsEntries
  Delete "${UNINSTALLER}"
  ; Only when nothing of the user's is in it.
  RMDir $INSTDIR
SectionEnd
