import { extname } from 'node:path'

const EXTENSIONS = {
  programs:
    'app application appimage appref-ms bat chm cmd com cpl exe gadget hlp iqy jar msc pif run scr slk tool xbap xll',
  scripts: `ahk applescript bash cjs command csh fish hta js jse ksh lua mjs php pl ps1 ps1xml ps2 ps2xml psc1 psc2
    py pyc pyo pyw pyz pyzw rb scpt scptd sct sh shb shs tcl terminal vb vbe vbs workflow ws wsc wsf wsh zsh`,
  installers: `action apk appinstaller appx appxbundle crx deb diagcab dmg flatpak flatpakref flatpakrepo img inf ins iso
    isp jnlp mobileconfig mpkg msi msix msixbundle msp mst msu oxt pkg ppkg prefpane reg rpm snap vhd vhdx vsix wsb xpi`,
  shortcuts: `appcontent-ms desktop fileloc inetloc library-ms lnk rdp scf search-ms searchconnector-ms
    settingcontent-ms url webloc website`,
}
const PROGRAMS = new Set(Object.values(EXTENSIONS).flatMap((extensions) => extensions.split(/\s+/)))

/** Returns true if opening the file could run something. Like the system, it goes by the extension. */
export function isProgram(path: string): boolean {
  // Windows ignores dots and spaces at the end.
  const extension = extname(path.replace(/(?<![\s.])[\s.]+$/, ''))
  return PROGRAMS.has(extension.slice(1).toLowerCase())
}
