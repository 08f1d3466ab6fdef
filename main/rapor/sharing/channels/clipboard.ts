import type { ClipboardShare } from '#shared/contracts/rapor/share.ts';
import { buildSummary } from '#shared/rapor/sharing/texts.ts';
import { windowsProgram } from '#shell/desktop/windows-programs.ts';
import type { Db } from '../../../db/connection.ts';
import type { GeneratedReportRow } from '../../../db/stores/rapor/generated-reports.ts';
import type { ShareDeps, ShareOutcome } from '../outcome.ts';
import { shareInfoOf } from '../share-info.ts';

/** The path reaches the script in this variable, never as a part of its text. */
const CLIPBOARD_PATH_ENV = 'ZV_PANO_DOSYASI';
const POWERSHELL = windowsProgram('WindowsPowerShell\\v1.0\\powershell.exe');
/** Printed at the end: a policy can end PowerShell at once, with success and without a word. */
const COPIED = 'ZV_SON';
const POWERSHELL_CLIPBOARD_ARGS = [
  '-NoProfile',
  '-NonInteractive',
  '-STA',
  '-Command',
  `Set-Clipboard -ErrorAction Stop -LiteralPath $env:${CLIPBOARD_PATH_ENV}; '${COPIED}'`,
];
const POWERSHELL_TIMEOUT_MS = 10_000;

/** Puts the file on the clipboard, or its path where that can't be done; tells which. */
export async function copyFileToClipboard(
  { share, copyToClipboard, logger }: ShareDeps,
  path: string,
): Promise<'dosya' | 'yol'> {
  if (share.platform === 'win32')
    try {
      const { stdout } = await share.execFile(POWERSHELL, POWERSHELL_CLIPBOARD_ARGS, {
        timeoutMs: POWERSHELL_TIMEOUT_MS,
        env: { [CLIPBOARD_PATH_ENV]: path },
      });
      if (stdout.includes(COPIED)) return 'dosya';
      logger.warn('PowerShell bu bilgisayarda engellenmiş; dosyanın yolu kopyalanacak.');
    } catch (error) {
      logger.warn('Dosya panoya kopyalanamadı; yolu kopyalanacak.', error);
    }
  await copyToClipboard(path);
  return 'yol';
}

const MESSAGES = {
  metin: 'Rapor özeti panoya kopyalandı.',
  dosya: 'Dosya panoya kopyalandı; yapıştırmak istediğiniz yerde Ctrl+V tuşlarına basın.',
  yol: 'Dosya panoya dosya olarak kopyalanamadı; panoya dosyanın yolu kopyalandı.',
};

export async function shareByClipboard(
  db: Db,
  deps: ShareDeps,
  report: GeneratedReportRow,
  what: 'dosya' | 'ozet',
): Promise<ShareOutcome<ClipboardShare>> {
  if (what === 'ozet') await deps.copyToClipboard(buildSummary(shareInfoOf(db, report)));
  const clipboard = what === 'ozet' ? 'metin' : await copyFileToClipboard(deps, report.filePath);
  return {
    output: { clipboard, message: MESSAGES[clipboard] },
    channel: 'pano',
    result: 'basarili',
    recipients: null,
    errorText: null,
  };
}
