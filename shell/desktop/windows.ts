/*
 * Serves the desktop interface on Windows, mostly through PowerShell scripts that get their
 * question as JSON in an environment variable. The function ask accepts a script's output only
 * when an end mark closes it; file dialogs, notices, alerts and the opening of paths go this way.
 * The key has its own synchronous call, which tells its outcomes apart by exit code. Opening a
 * path and showing an alert each have a second way for when PowerShell fails.
 */
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { userInfo } from 'node:os';
import { LostKeyError } from '../secrets.ts';
import type { Desktop, FileQuestion } from './desktop.ts';
import { CommandError, open, run } from './run.ts';
import { windowsProgram } from './windows-programs.ts';

/**
 * A function, so that SystemRoot is read at each call and not when the module loads.
 */
const powershell = () => windowsProgram('WindowsPowerShell\\v1.0\\powershell.exe');
/** The question reaches the script as data in a variable, never as a part of its text. */
const PREAMBLE = `
$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
trap { [Console]::Error.WriteLine($_.Exception.Message); exit 1 }
[Console]::OutputEncoding = [Text.Encoding]::UTF8
$q = $env:ZV_SORU | ConvertFrom-Json
`;

/**
 * Windows Forms dialogs need the single-threaded apartment that -STA gives. The encoded command is
 * base64 over UTF-16, so quotes and line ends in a script need no escaping, and -NoProfile keeps
 * the user's profile from printing into the answer.
 */
const scriptArguments = (script: string) => [
  '-NoProfile',
  '-STA',
  '-EncodedCommand',
  Buffer.from(PREAMBLE + script, 'utf16le').toString('base64'),
];
/**
 * Printed after the script's own lines. A script that fails leaves through the trap in the
 * preamble and never gets this far.
 */
const END = 'ZV_SON';
/** Gives the lines that a script prints. A policy can end PowerShell at once, with success and without a word. */
async function ask(script: string, question: unknown): Promise<string[]> {
  const printed = await run(powershell(), scriptArguments(`${script}\n'${END}'`), {
    ZV_SORU: JSON.stringify(question),
  });
  // Empty lines are dropped, so a cancelled dialog leaves only the mark and gives an empty list. A
  // chosen C:\a.xlsx gives two lines, of which the first remains once the mark is taken off.
  const lines = printed.split(/\r?\n/).filter(Boolean);
  if (lines.pop() !== END) throw new Error('PowerShell bu bilgisayarda engellenmiş.');
  return lines;
}

/**
 * The topmost owner form is never shown itself; it keeps the dialog in front of other windows. The
 * chosen paths are printed one to a line, as ask expects them.
 */
const CHOOSE_FILES = `
Add-Type -AssemblyName System.Windows.Forms
$owner = New-Object Windows.Forms.Form -Property @{ TopMost = $true }
if ($q.kind -eq 'folder') {
  $dialog = New-Object Windows.Forms.FolderBrowserDialog -Property @{ Description = $q.title }
  if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.SelectedPath }
} else {
  if ($q.kind -eq 'save') {
    $dialog = New-Object Windows.Forms.SaveFileDialog -Property @{ InitialDirectory = $q.folder; FileName = $q.name }
  } else {
    $dialog = New-Object Windows.Forms.OpenFileDialog -Property @{ Multiselect = $q.kind -eq 'open-many' }
  }
  $dialog.Title = $q.title
  $dialog.Filter = $q.filter
  if ($dialog.ShowDialog($owner) -eq 'OK') { $dialog.FileNames }
}
`;

/** Windows shows a notice only for a program that it knows by name. */
const NOTIFY = `
$key = "HKCU:\\Software\\Classes\\AppUserModelId\\$($q.program)"
if (-not (Test-Path $key)) { New-Item $key -Force | New-ItemProperty -Name DisplayName -Value $q.program | Out-Null }
$manager = [Windows.UI.Notifications.ToastNotificationManager, Windows.UI.Notifications, ContentType = WindowsRuntime]
[Windows.Data.Xml.Dom.XmlDocument, Windows.Data.Xml.Dom, ContentType = WindowsRuntime] | Out-Null
$title, $body = $q.title, $q.body | ForEach-Object { [Security.SecurityElement]::Escape($_) }
$notice = New-Object Windows.Data.Xml.Dom.XmlDocument
$notice.LoadXml("<toast><visual><binding template='ToastText02'><text id='1'>$title</text><text id='2'>$body</text></binding></visual></toast>")
$manager::CreateToastNotifier($q.program).Show((New-Object Windows.UI.Notifications.ToastNotification $notice))
`;

/**
 * Show returns only when the box is closed, so the alert completes then too.
 */
const ALERT = `
Add-Type -AssemblyName System.Windows.Forms
[Windows.Forms.MessageBox]::Show($q.body, $q.title, 'OK', 'Error')
`;

/** The key is there, but Windows doesn't open it. */
const LOST_KEY_EXIT = 3;
/**
 * The registry holds the key sealed for the current user, and only the opened key is printed. If
 * it can't be opened, the script ends with the lost-key code, unless renew is set: then the old
 * sealed bytes move to a value named with the time, so they aren't destroyed, and clearing $sealed
 * leads into the same branch that makes a first key.
 */
const SECRET_KEY = `
Add-Type -AssemblyName System.Security
$path = "HKCU:\\Software\\$($q.program)"
if (-not (Test-Path $path)) { New-Item $path | Out-Null }
$sealed = (Get-Item $path).GetValue('Anahtar')
if ($sealed) {
  try { $key = [Security.Cryptography.ProtectedData]::Unprotect($sealed, $null, 'CurrentUser') }
  catch {
    if (-not $q.renew) { [Console]::Error.WriteLine($_.Exception.Message); exit ${LOST_KEY_EXIT} }
    $aside = 'Anahtar ' + (Get-Date -Format 'yyyy-MM-dd HH.mm.ss')
    New-ItemProperty $path -Name $aside -PropertyType Binary -Value $sealed | Out-Null
    Remove-ItemProperty $path -Name Anahtar
    $sealed = $null
  }
}
if (-not $sealed) {
  $key = New-Object byte[] 32
  [Security.Cryptography.RandomNumberGenerator]::Create().GetBytes($key)
  $sealed = [Security.Cryptography.ProtectedData]::Protect($key, $null, 'CurrentUser')
  New-ItemProperty $path -Name Anahtar -PropertyType Binary -Value $sealed | Out-Null
}
[Convert]::ToBase64String($key)
`;

async function chooseFiles({ filters, ...question }: FileQuestion): Promise<string[]> {
  // A filter named Excel with xlsx and xlsm becomes "Excel (*.xlsx;*.xlsm)|*.xlsx;*.xlsm". The
  // extension * becomes *.*, and several filters are joined by one more bar.
  const filter = filters.map(({ name, extensions }) => {
    const patterns = extensions.map((extension) => `*.${extension}`).join(';');
    return `${name} (${patterns})|${patterns}`;
  });
  return ask(CHOOSE_FILES, { ...question, filter: filter.join('|') });
}

/** Where PowerShell is blocked. The path is quoted, since a comma would end it; and all went well when this ends with 1. */
async function openInExplorer(path: string): Promise<void> {
  // Otherwise Node would escape the quotes around the path.
  const options = { windowsVerbatimArguments: true };
  await open(windowsProgram('..\\explorer.exe'), [`"${path}"`], options).catch((error) => {
    if (!(error instanceof CommandError && error.exitCode === 1)) throw error;
  });
}

export const windows: Desktop = {
  openExternal: (url) => open(windowsProgram('rundll32.exe'), ['url.dll,FileProtocolHandler', url]),
  openPath: async (path) => {
    // Any failure lands here, also one of Invoke-Item itself, not only a blocked PowerShell.
    await ask('Invoke-Item -LiteralPath $q', path).catch((error) => {
      // Of what isn't there, the explorer would show another folder.
      if (!existsSync(path)) throw error;
      return openInExplorer(path);
    });
  },
  // Windows marks a class as a link scheme by this value. reg.exe fails when the key or the value
  // is missing, and every failure counts as no handler.
  hasProtocolHandler: (scheme) =>
    run(windowsProgram('reg.exe'), ['query', `HKCR\\${scheme}`, '/v', 'URL Protocol']).then(
      () => true,
      () => false,
    ),
  notify: async (program, notice) => {
    await ask(NOTIFY, { program, ...notice });
  },
  // Offices that restrict the browser often block PowerShell too.
  alert: (notice) =>
    ask(ALERT, notice).catch(() =>
      run(windowsProgram('msg.exe'), [userInfo().username, `${notice.title}: ${notice.body}`]),
    ),
  chooseFiles,
  secretKey(program, renew = false) {
    const { status, stdout, stderr, error } = spawnSync(powershell(), scriptArguments(SECRET_KEY), {
      encoding: 'utf8',
      windowsHide: true,
      env: { ...process.env, ZV_SORU: JSON.stringify({ program, renew }) },
    });
    // This comes first, because a program that could not start has no status.
    if (error) throw error;
    // Kept apart from other failures, since only here can a second call with renew help.
    if (status === LOST_KEY_EXIT) throw new LostKeyError(stderr.trim());
    if (status !== 0) throw new Error(stderr.trim());
    return Buffer.from(stdout, 'base64');
  },
};
