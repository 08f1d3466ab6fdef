// LocalDB's package: whose it is, and its elevated run.
import { type Runner, runExe, runPowerShell } from '#workers/sql/programs.ts';
import { ToolInstallError } from './install-error.ts';

/**
 * Both limits are in milliseconds: one minute for reading a signature, twenty for an installation,
 * which also has to cover the time that the permission window stays open.
 */
const SIGNATURE_TIMEOUT_MS = 60_000;
const TOOL_INSTALL_TIMEOUT_MS = 20 * 60_000;
const LOCALDB_MSIEXEC_ARGS = ['/qn', '/norestart', 'IACCEPTSQLLOCALDBLICENSETERMS=YES'];
const MICROSOFT_SUBJECT = 'CN=Microsoft Corporation, O=Microsoft Corporation, L=Redmond, S=Washington, C=US';

/** Windows' own code for what the user cancelled; the installer has another for that. */
const EXIT_UAC_DENIED = 1223;
const EXIT_RESTART_PENDING = 3010;
const EXIT_INSTALLER_BUSY = 1618;

export interface Signature {
  ok: boolean;
  subject: string | null;
  status: string;
}

const isTrustedSignature = (status: string, subject: string) =>
  status === 'Valid' && subject === MICROSOFT_SUBJECT;

/**
 * Has PowerShell write the signature's status and the signer's subject as one text, joined by a
 * bar. The path goes in through an environment variable, so quotes or dollar signs in it are never
 * parsed as script. A wrong signer is told by `ok`, not thrown.
 */
export async function verifyAuthenticode(
  file: string,
  run: Runner = runExe,
  platform = process.platform,
): Promise<Signature> {
  if (platform !== 'win32') return { ok: false, subject: null, status: 'Windows dışı' };
  const script =
    "$s = Get-AuthenticodeSignature -LiteralPath $env:ZV_SIGN_FILE; [Console]::Out.Write(($s.Status.ToString()) + '|' + ($s.SignerCertificate.Subject))";
  const { stdout } = await runPowerShell(run, script, { ZV_SIGN_FILE: file }, SIGNATURE_TIMEOUT_MS);
  // Only the first bar divides: a subject with bars of its own is put together again. Empty output
  // gives an empty status, so `ok` is false and the subject null.
  const [status = '', ...rest] = stdout.trim().split('|');
  const subject = rest.join('|');
  return { ok: isTrustedSignature(status, subject), subject: subject || null, status };
}

export async function installLocalDbMsi(file: string, run: Runner = runExe): Promise<void> {
  // Each argument becomes a single-quoted PowerShell literal with its inner quotes doubled, so /qn
  // is written as '/qn'.
  const args = LOCALDB_MSIEXEC_ARGS.map((arg) => `'${arg.replaceAll("'", "''")}'`).join(', ');
  // Start-Process joins its arguments with blanks and quotes none: the path brings its own double quotes.
  const path = "('{0}{1}{0}' -f [char]34, $env:ZV_MSI_FILE)";
  // The catch takes any failure to start msiexec and reports it as a denied permission. Once
  // msiexec has started, -Wait and -PassThru make its own exit code the script's.
  const script = `try { $p = Start-Process -FilePath 'msiexec.exe' -ArgumentList @('/i', ${path}, ${args}) -Verb RunAs -Wait -PassThru } catch { exit ${EXIT_UAC_DENIED} }; exit $p.ExitCode`;
  const { code } = await runPowerShell(run, script, { ZV_MSI_FILE: file }, TOOL_INSTALL_TIMEOUT_MS);
  // An installation that still waits for a restart counts as done, and the caller isn't told of
  // the restart.
  if (code === 0 || code === EXIT_RESTART_PENDING) return;
  if (code === EXIT_UAC_DENIED)
    throw new ToolInstallError(
      'Windows yönetici izin penceresinde “Hayır” seçildi ya da pencere kapatıldı; LocalDB kurulmadı. Kurmak isterseniz düğmeye yeniden basıp izin penceresinde “Evet” deyin.',
      'uac',
    );
  throw new ToolInstallError(
    code === EXIT_INSTALLER_BUSY
      ? 'Bilgisayarda başka bir kurulum sürüyor (Windows Installer meşgul); LocalDB kurulmadı. Diğer kurulum bitince yeniden deneyin.'
      : `LocalDB kurulumu tamamlanamadı (msiexec çıkış kodu ${code}). Yönetici izni verilmemiş ya da kurulum başarısız olmuş olabilir; elle kurmak için Microsoft indirme sayfasını açabilirsiniz.`,
    'kurulum',
  );
}
