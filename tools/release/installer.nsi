; Installs Zevra for one user, without administrator rights. pack.ts lays out the program and names
;   STAGE (its folder), TYPES (the files that it opens), VERSION and OUT.
; "/S /BASLAT" asks nothing and starts the program when it is done, with all that follows on the command line.
Unicode true
Target amd64-unicode
ManifestDPIAware true
SetCompressor /SOLID lzma
SetCompressorDictSize 64
; A file that can't be written ends the installation: half a program must not pass for a whole one.
AllowSkipFiles off

!include FileFunc.nsh
!include LogicLib.nsh
!include MUI2.nsh

Name "Zevra"
OutFile "${OUT}"
RequestExecutionLevel user
BrandingText "Zevra ${VERSION}"
VIProductVersion "${VERSION}.0"
VIAddVersionKey "ProductName" "Zevra"
VIAddVersionKey "ProductVersion" "${VERSION}"
VIAddVersionKey "FileVersion" "${VERSION}"
VIAddVersionKey "FileDescription" "Zevra Kurulumu"
VIAddVersionKey "LegalCopyright" "Zevra"

!define UNINSTALL_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\Zevra"
!define OPEN_WITH_KEY "Software\Classes\Applications\Zevra.exe"
!define PROGRAM "$INSTDIR\Zevra.exe"
!define MAIN "$INSTDIR\dist\main\main.js"
!define PICTURE "$INSTDIR\resources\zevra.ico"
InstallDir "$LOCALAPPDATA\Programs\Zevra"
InstallDirRegKey HKCU "${UNINSTALL_KEY}" "InstallLocation"

!define MUI_ICON "${STAGE}/resources/zevra.ico"
!define MUI_UNICON "${STAGE}/resources/zevra.ico"
!define MUI_FINISHPAGE_TITLE "Zevra kuruldu"
!define MUI_FINISHPAGE_TEXT "Zevra bilgisayarınıza kuruldu. Masaüstündeki ve başlat menüsündeki kısayolla açabilirsiniz."
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_FUNCTION StartProgram
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_PAGE_FINISH
!define MUI_UNCONFIRMPAGE_TEXT_TOP "Zevra bu bilgisayardan kaldırılacak. Kayıtlarınız, dosyalarınız ve yedekleriniz silinmez: $APPDATA\Zevra klasöründe, başka bir veri klasörü seçtiyseniz orada kalır."
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "Turkish"

Function StartProgram
  SetOutPath "$INSTDIR"
  Exec '"${PROGRAM}" "${MAIN}"'
FunctionEnd

; What follows /BASLAT is the program's own and goes on to it as it stands.
Function StartAgain
  ${GetParameters} $0
  StrCpy $1 0
  ${Do}
    StrCpy $2 $0 7 $1
    ${If} $2 == ""
      Return
    ${ElseIf} $2 == "/BASLAT"
      IntOp $1 $1 + 7
      StrCpy $2 $0 "" $1
      SetOutPath "$INSTDIR"
      Exec '"${PROGRAM}" "${MAIN}"$2'
      Return
    ${EndIf}
    IntOp $1 $1 + 1
  ${Loop}
FunctionEnd

; Whoever asked for an update gets his program back, also when it couldn't be replaced.
Function .onInstFailed
  ${If} ${FileExists} "${MAIN}"
    Call StartAgain
  ${EndIf}
FunctionEnd

; Windows lets nobody write the program's file while it runs. An update begins when it is still ending.
!macro WaitForProgram
  StrCpy $0 0
  StrCpy $2 6
  ${If} ${Silent}
    StrCpy $2 120
  ${EndIf}
  ${DoWhile} ${FileExists} "${PROGRAM}"
    ClearErrors
    FileOpen $1 "${PROGRAM}" a
    ${IfNot} ${Errors}
      FileClose $1
      ${Break}
    ${EndIf}
    IntOp $0 $0 + 1
    ${If} $0 > $2
      ${If} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "Zevra açık. Programı kapatıp yeniden deneyin." /SD IDCANCEL IDCANCEL`
        SetErrorLevel 2
        Abort
      ${EndIf}
      StrCpy $0 0
    ${EndIf}
    Sleep 500
  ${Loop}
!macroend

Section
  !insertmacro WaitForProgram
  ; Both versions lie on the disk for a while.
  ${GetRoot} "$INSTDIR" $0
  ClearErrors
  ${DriveSpace} "$0\" "/D=F /S=M" $1
  ${IfNot} ${Errors}
  ${AndIf} $1 < 300
    MessageBox MB_OK|MB_ICONEXCLAMATION "Diskte yer yok. Kurulum için 300 MB boş alan gerekir." /SD IDOK
    SetErrorLevel 3
    Abort
  ${EndIf}
  ; The new version is unpacked beside the old one, which stays whole until the last step makes the new one count.
  StrCpy $R0 "${VERSION}"
  StrCpy $R1 0
  ${DoWhile} ${FileExists} "$INSTDIR\surumler\$R0\*.*"
    IntOp $R1 $R1 + 1
    StrCpy $R0 "${VERSION}-$R1"
  ${Loop}
  StrCpy $R2 "$INSTDIR\surumler\$R0"
  SetOutPath "$R2"
  File /r "${STAGE}/*"
  SetOutPath "$INSTDIR"
  ${Do}
    ClearErrors
    ExecWait '"$R2\Zevra.exe" "$R2\make-current.ts" "$INSTDIR" "$R0"' $R4
    ${IfNot} ${Errors}
    ${AndIf} $R4 = 0
      ${Break}
    ${EndIf}
    ${If} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "Yeni sürüm yerine konamadı. Şu dosyalardan biri başka bir programda açık olabilir:$\r$\n$\r$\n${PROGRAM}$\r$\n${MAIN}$\r$\n$\r$\nO programı kapatıp yeniden deneyin." /SD IDCANCEL IDCANCEL`
      RMDir /r "$R2"
      SetErrorLevel 2
      Abort
    ${EndIf}
  ${Loop}
  Delete "$R2\Zevra.exe"
  ; An update leaves the shortcuts as the user has them, and makes none that he deleted.
  ReadRegStr $0 HKCU "${UNINSTALL_KEY}" "InstallLocation"
  ${If} $0 == ""
    CreateShortcut "$SMPROGRAMS\Zevra.lnk" "${PROGRAM}" '"${MAIN}"' "${PICTURE}"
    CreateShortcut "$DESKTOP\Zevra.lnk" "${PROGRAM}" '"${MAIN}"' "${PICTURE}"
  ${EndIf}
  WriteUninstaller "$INSTDIR\kaldir.exe"
  WriteRegStr HKCU "${UNINSTALL_KEY}" "DisplayName" "Zevra"
  WriteRegStr HKCU "${UNINSTALL_KEY}" "DisplayVersion" "${VERSION}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" "Publisher" "Zevra"
  ${GetSize} "$INSTDIR" "/S=0K" $0 $1 $2
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" "EstimatedSize" $0
  WriteRegStr HKCU "${UNINSTALL_KEY}" "DisplayIcon" "${PICTURE}"
  WriteRegStr HKCU "${UNINSTALL_KEY}" "InstallLocation" "$INSTDIR"
  WriteRegStr HKCU "${UNINSTALL_KEY}" "UninstallString" '"$INSTDIR\kaldir.exe"'
  WriteRegStr HKCU "${UNINSTALL_KEY}" "QuietUninstallString" '"$INSTDIR\kaldir.exe" /S'
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" "NoModify" 1
  WriteRegDWORD HKCU "${UNINSTALL_KEY}" "NoRepair" 1
  ; "Birlikte aç" offers the program; what opens these files by default stays as it is.
  DeleteRegKey HKCU "${OPEN_WITH_KEY}"
  WriteRegStr HKCU "${OPEN_WITH_KEY}" "FriendlyAppName" "Zevra"
  WriteRegStr HKCU "${OPEN_WITH_KEY}\DefaultIcon" "" "${PICTURE}"
  WriteRegStr HKCU "${OPEN_WITH_KEY}\shell\open\command" "" '"${PROGRAM}" "${MAIN}" "%1"'
  !include "${TYPES}"
  ${RefreshShellIcons}
  Call StartAgain
SectionEnd

; The user's data under %APPDATA%\Zevra stays, and so does the key in the registry that opens its secrets.
Section Uninstall
  !insertmacro WaitForProgram
  RMDir /r "$INSTDIR\surumler"
  RMDir /r "$INSTDIR\dist"
  RMDir /r "$INSTDIR\node_modules"
  Delete "$INSTDIR\package.json"
  RMDir /r "$INSTDIR\resources"
  Delete "$INSTDIR\Lisanslar.txt"
  Delete "${PROGRAM}"
  Delete "$INSTDIR\kaldir.exe"
  RMDir "$INSTDIR"
  Delete "$SMPROGRAMS\Zevra.lnk"
  Delete "$DESKTOP\Zevra.lnk"
  DeleteRegKey HKCU "${OPEN_WITH_KEY}"
  DeleteRegKey HKCU "${UNINSTALL_KEY}"
SectionEnd
