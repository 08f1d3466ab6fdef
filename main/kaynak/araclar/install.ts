/*
 * Fetches one of two tools, sets it up and reports how that went. The file must first pass the
 * download's own checks; then sqlcmd is unpacked from its archive, while LocalDB has its signature
 * checked and its installer run. What becomes known on the way is kept in one facts object that
 * the steps fill in, so a failed result still tells how far things got. Expected failures travel
 * as ToolInstallError and become a result at the end; other errors are thrown on.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type InstallableTool, isPinned } from '#shared/contracts/kaynak/araclar.ts';
import { archiveEntries } from '#workers/parse/zip-archive.ts';
import { removePath } from '../../files/held-files.ts';
import { isConnectionFailure } from '../../runtime/net/exchange.ts';
import type { JobHandle } from '../../runtime/threads/job-registry.ts';
import { TOOLS_DIR, type ToolEnvironment } from '../tools.ts';
import { downloadVerified } from './download.ts';
import { type ToolFailure, ToolInstallError } from './install-error.ts';
import { TOOL_DOWNLOADS, type ToolDownloads } from './releases.ts';
import { installLocalDbMsi, type Signature, verifyAuthenticode } from './windows-installer.ts';

/**
 * Whatever reaches outside the program is passed in, so that tests can put their own releases and
 * installer in its place.
 */
export interface InstallDeps extends Pick<ToolEnvironment, 'localDb'> {
  downloads: ToolDownloads;
  fetchImpl: typeof fetch;
  verifyAuthenticode(file: string): Promise<Signature>;
  installLocalDbMsi(file: string): Promise<void>;
}

export const createInstallDeps = (fetchImpl: typeof fetch, { localDb }: ToolEnvironment): InstallDeps => ({
  downloads: TOOL_DOWNLOADS,
  fetchImpl,
  verifyAuthenticode,
  installLocalDbMsi,
  localDb,
});

/** What is known of the file so far. */
interface FileFacts {
  url: string;
  /**
   * Stays null when the download is refused, as it is set only after the digest has matched.
   */
  sha256: string | null;
  /**
   * Stays null for sqlcmd, whose signature is not checked; its digest alone decides.
   */
  signer: string | null;
  signatureStatus: string | null;
}

export interface ToolInstallResult extends FileFacts {
  ok: boolean;
  message: string;
  /**
   * Null exactly when ok is true.
   */
  failure: ToolFailure | null;
  offerManualPage: boolean;
}

/**
 * The names are fixed and do not come from the address, so a later download writes over the
 * earlier file.
 */
const FILE_NAMES = { sqlcmd: 'sqlcmd.zip', localdb: 'SqlLocalDB.msi' };
/** The part of the progress bar that the download fills. */
const DOWNLOAD_SHARE = 0.8;

async function extractSqlcmd(archive: string, dataDir: string): Promise<string> {
  for await (const entry of archiveEntries(archive)) {
    // Takes the program from whatever folder of the archive and in any case: "bin/SQLCMD.exe"
    // matches, "mysqlcmd.exe" does not.
    if (!/(?:^|\/)sqlcmd\.exe$/i.test(entry.name)) continue;
    // The target is fixed, so an entry's own path has no say in where it lands.
    await entry.saveTo(join(dataDir, TOOLS_DIR, 'sqlcmd.exe'));
    return 'go-sqlcmd indirildi, doğrulandı ve Zevra veri klasörüne çıkarıldı.';
  }
  throw new ToolInstallError('Arşivde sqlcmd.exe bulunamadı.', 'kurulum');
}

async function installLocalDb(file: string, deps: InstallDeps, facts: FileFacts, job: JobHandle) {
  job.progress('Microsoft imzası doğrulanıyor', DOWNLOAD_SHARE);
  const { ok, subject, status } = await deps.verifyAuthenticode(file);
  // Noted before the verdict, so that a refused signature also appears in the result.
  facts.signer = subject;
  facts.signatureStatus = status;
  if (!ok) {
    await removePath(file);
    throw new ToolInstallError(
      'Paketin Microsoft imzası doğrulanamadı. Dosya silindi ve çalıştırılmadı.',
      'butunluk',
    );
  }
  // Last chance to cancel: the installer below is not given the signal.
  job.signal.throwIfAborted();
  // The installer call reports no progress, so there is no share to show.
  job.progress('LocalDB kuruluyor; Windows izin penceresini onaylayın', null);
  await deps.installLocalDbMsi(file);
  // An installer that ends without an error is not taken as proof; LocalDB must also be found.
  if (!(await deps.localDb()).installed)
    throw new ToolInstallError(
      'Kurulum bitti ama LocalDB bu bilgisayarda bulunamadı. Bilgisayarı yeniden başlatıp yeniden denetleyin.',
      'kurulum',
    );
  return 'SQL Server Express LocalDB kuruldu.';
}

const NO_CONNECTION = 'İndirme sunucusuna ulaşılamadı. İnternet bağlantısını denetleyip yeniden deneyin.';

/** A download or an installer that fails is an outcome. */
export async function performToolInstall(
  tool: InstallableTool,
  dataDir: string,
  deps: InstallDeps,
  job: JobHandle,
): Promise<ToolInstallResult> {
  const download = deps.downloads[tool];
  const facts: FileFacts = { url: download.url, sha256: null, signer: null, signatureStatus: null };
  try {
    // Thrown inside the try, so a release that is not pinned gives an ordinary failed result
    // before a folder is made or a request sent.
    if (!isPinned(download))
      throw new ToolInstallError(
        `Bu Zevra sürümünde ${download.title} için doğrulanmış bir indirme adresi tanımlı değil; hiçbir dosya indirilmedi. Kurulum adımlarını elle izleyin.`,
        'butunluk',
      );
    const workDir = join(dataDir, TOOLS_DIR, 'indirilen');
    await mkdir(workDir, { recursive: true });
    const file = join(workDir, FILE_NAMES[tool]);
    const { sha256 } = await downloadVerified(download, file, {
      fetchImpl: deps.fetchImpl,
      signal: job.signal,
      // Half the expected bytes give 0.4, which leaves the last fifth of the bar to the steps
      // after the download.
      onProgress: (bytes) =>
        job.progress(`${download.title} indiriliyor`, (DOWNLOAD_SHARE * bytes) / download.bytes),
    });
    facts.sha256 = sha256;
    const message = await (tool === 'sqlcmd'
      ? extractSqlcmd(file, dataDir)
      : installLocalDb(file, deps, facts, job));
    return { ...facts, ok: true, message, failure: null, offerManualPage: false };
  } catch (raised) {
    // Translated first, so that a lost connection passes the test below and is reported as a
    // network failure.
    const error = isConnectionFailure(raised) ? new ToolInstallError(NO_CONNECTION, 'ag') : raised;
    if (!(error instanceof ToolInstallError)) throw error;
    return {
      ...facts,
      ok: false,
      message: error.message,
      failure: error.kind,
      offerManualPage: tool === 'localdb',
    };
  }
}
