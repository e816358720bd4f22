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
!define STAGE "$INSTDIR\${EXECUTABLE_NAME}.installing"

!include windowsEntries.nsh
!include runningProgram.nsh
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

Function .onInit
  SetShellVarContext all
  ${GetParameters} $0
  ClearErrors
  ${GetOptions} $0 /UPDATE $1
  ${IfNot} ${Errors}
    StrCpy $isUpdate 1
  ${EndIf}
FunctionEnd

Function un.onInit
  SetShellVarContext all
FunctionEnd

Function SkipInUpdate
  ${IfThen} $isUpdate == 1 ${|} Abort ${|}
FunctionEnd

; "app" is replaced and removed as a whole, so it must never be somebody else's.
Function RefuseForeignFolder
  ${If} ${FileExists} "$INSTDIR\app"
  ${AndIfNot} ${FileExists} "${PROGRAM}"
  ${AndIfNot} ${FileExists} "${UNINSTALLER}"
    MessageBox MB_ICONEXCLAMATION "这个文件夹里已经有别的软件，请另选一个。" /SD IDOK
    Abort
  ${EndIf}
FunctionEnd

; Through the desktop, which gives it the user's rights and data instead of the administrator's.
Function StartProgram
  Exec '"$WINDIR\explorer.exe" "${PROGRAM}"'
FunctionEnd

Function .onInstSuccess
  ${IfThen} $isUpdate == 1 ${|} Call StartProgram ${|}
FunctionEnd

!macro StopOnErrors message
  ${If} ${Errors}
    SetOutPath $TEMP
    RMDir /r "${STAGE}"
    MessageBox MB_ICONSTOP "${message}" /SD IDOK
    SetErrorLevel 2
    Abort
  ${EndIf}
!macroend

Section
  Call RefuseForeignFolder

  ; All is written beside the installed version first: a full disk leaves that one whole.
  RMDir /r "${STAGE}"
  ClearErrors
  SetOutPath "${STAGE}"
  File /r "${PROGRAM_FOLDER}/*"
  !insertmacro StopOnErrors "文件没有写完，可能是磁盘空间不够。请清理磁盘后重新安装。"

  SetOutPath $INSTDIR
  !insertmacro TakeAppFolder "${STAGE}\replaced" $isUpdate
  !insertmacro StopOnErrors "软件还在运行，没有安装。"
  ClearErrors
  WriteUninstaller "${UNINSTALLER}"
  Rename "${STAGE}\app" "$INSTDIR\app"
  Delete "${PROGRAM}"
  Rename "${STAGE}\${EXECUTABLE_NAME}.exe" "${PROGRAM}"
  Delete "$INSTDIR\LICENSES.txt"
  Rename "${STAGE}\LICENSES.txt" "$INSTDIR\LICENSES.txt"
  !insertmacro StopOnErrors "有文件没能替换。请重启电脑后重新安装。"
  RMDir /r "${STAGE}"

  !ifmacrodef BrandInstall
    !insertmacro BrandInstall
  !endif
  !insertmacro AddWindowsEntries
  !insertmacro StopOnErrors "快捷方式或文件类型没能登记。请暂时退出安全软件后重新安装。"
SectionEnd

; The user's data folder stays: it holds settings, backups and records that are not uploaded yet.
Section Uninstall
  RMDir /r "${STAGE}"
  !insertmacro TakeAppFolder "${STAGE}" 0
  !insertmacro StopOnErrors "软件还在运行，没有卸载。"
  ClearErrors
  RMDir /r "${STAGE}"
  Delete "${PROGRAM}"
  Delete "$INSTDIR\LICENSES.txt"
  !insertmacro StopOnErrors "有文件没能删除。请重启电脑后再卸载一次。"
  !insertmacro RemoveWindowsEntries
  Delete "${UNINSTALLER}"
  ; Only when nothing of the user's is in it.
  RMDir $INSTDIR
SectionEnd
