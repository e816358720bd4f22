; What Windows knows of the program: its file types, its shortcuts and how to remove it.

!include Win\COM.nsh
!include Win\Propkey.nsh

!define UNINSTALL_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\${APP_ID}"
!define START_MENU_SHORTCUT "$SMPROGRAMS\${PRODUCT_NAME}.lnk"
!define DESKTOP_SHORTCUT "$DESKTOP\${PRODUCT_NAME}.lnk"
!define SHCNE_ASSOCCHANGED 0x08000000

; Sets the error flag when any of them could not be written.
!macro AddWindowsEntries
  SectionGetSize ${ALL_FILES} $0
  ClearErrors
  WriteRegDWORD HKLM "${UNINSTALL_KEY}" EstimatedSize $0
  WriteRegStr HKLM "${UNINSTALL_KEY}" DisplayName "${PRODUCT_NAME}"
  WriteRegStr HKLM "${UNINSTALL_KEY}" DisplayVersion "${VERSION}"
  WriteRegStr HKLM "${UNINSTALL_KEY}" DisplayIcon "${PROGRAM},0"
  WriteRegStr HKLM "${UNINSTALL_KEY}" Publisher "${PUBLISHER}"
  WriteRegStr HKLM "${UNINSTALL_KEY}" InstallLocation "$INSTDIR"
  WriteRegStr HKLM "${UNINSTALL_KEY}" UninstallString '"${UNINSTALLER}"'
  WriteRegStr HKLM "${UNINSTALL_KEY}" QuietUninstallString '"${UNINSTALLER}" /S'
  WriteRegDWORD HKLM "${UNINSTALL_KEY}" NoModify 1
  WriteRegDWORD HKLM "${UNINSTALL_KEY}" NoRepair 1
  !insertmacro AddFileType "${PROJECT_EXTENSION}" "${PROJECT_TYPE}" "${PROJECT_DESCRIPTION}" project-file.ico
  !insertmacro AddFileType "${TEMPLATE_EXTENSION}" "${TEMPLATE_TYPE}" "${TEMPLATE_DESCRIPTION}" template-file.ico
  !insertmacro AddShortcut "${START_MENU_SHORTCUT}"
  ; An update does not bring back what the user has tidied away.
  ${If} $isUpdate != 1
    !insertmacro AddShortcut "${DESKTOP_SHORTCUT}"
  ${EndIf}
  !insertmacro AnnounceFileTypes
!macroend

!macro RemoveWindowsEntries
  Delete "${START_MENU_SHORTCUT}"
  Delete "${DESKTOP_SHORTCUT}"
  !insertmacro RemoveFileType "${PROJECT_EXTENSION}" "${PROJECT_TYPE}"
  !insertmacro RemoveFileType "${TEMPLATE_EXTENSION}" "${TEMPLATE_TYPE}"
  DeleteRegKey HKLM "${UNINSTALL_KEY}"
  !insertmacro AnnounceFileTypes
!macroend

!macro AddFileType extension type description icon
  WriteRegStr HKLM "Software\Classes\.${extension}" "" "${type}"
  WriteRegStr HKLM "Software\Classes\${type}" "" "${description}"
  WriteRegStr HKLM "Software\Classes\${type}\DefaultIcon" "" "$newCode\${icon}"
  WriteRegStr HKLM "Software\Classes\${type}\shell\open\command" "" '"${PROGRAM}" "%1"'
!macroend

; Another program may have taken the extension over since.
!macro RemoveFileType extension type
  DeleteRegKey HKLM "Software\Classes\${type}"
  ReadRegStr $0 HKLM "Software\Classes\.${extension}" ""
  ${If} $0 == "${type}"
    DeleteRegKey HKLM "Software\Classes\.${extension}"
  ${EndIf}
!macroend

!macro AnnounceFileTypes
  System::Call "shell32::SHChangeNotify(i ${SHCNE_ASSOCCHANGED}, i 0, p 0, p 0)"
!macroend

; With the id that the program gives its windows, a pinned shortcut and they share one button.
!macro AddShortcut path
  CreateShortcut "${path}" "${PROGRAM}"
  !insertmacro ComHlpr_CreateInProcInstance ${CLSID_ShellLink} ${IID_IPersistFile} r0 ""
  ${If} $0 P<> 0
    ${IPersistFile::Load} $0 '("${path}", 2).r1'
    ${IUnknown::QueryInterface} $0 '("${IID_IPropertyStore}", .r2)'
    ${If} $1 >= 0
    ${AndIf} $2 P<> 0
      System::Call '*${SYSSTRUCT_PROPERTYKEY}(${PKEY_AppUserModel_ID})p.r3'
      System::Call '*(&w256 "${APP_ID}")p.r4'
      System::Call '*(l ${VT_LPWSTR}, p r4, l 0)p.r5'
      ${IPropertyStore::SetValue} $2 '(r3, r5)'
      ${IPropertyStore::Commit} $2 ""
      ${IPersistFile::Save} $0 '("${path}", 1)'
      ${IUnknown::Release} $2 ""
      System::Free $3
      System::Free $4
      System::Free $5
    ${EndIf}
    ${IUnknown::Release} $0 ""
  ${EndIf}
!macroend
