/*
 * Describes the state of the tools for the user: what is installed, in which version, and what is
 * left to do. toolsStatus asks the environment first and then passes the answers to small
 * functions that word the notes and the steps. The releases decide the wording as well, since a
 * tool without a pinned release can only be installed by hand.
 */
import { isPinned, type ToolStatus } from '#shared/contracts/kaynak/araclar.ts';
import { LOCALDB_INSTANCE } from '../sql/target.ts';
import type { ToolEnvironment } from '../tools.ts';
import { LOCALDB_DOWNLOAD_PAGE, type ToolDownloads } from './releases.ts';

/**
 * A tool that is present drops out of the list, while the last step is always there. With both
 * installed one step remains, with neither there are three.
 */
function setupSteps({ localdb, sqlcmd }: ToolDownloads, localDbInstalled: boolean, sqlcmdFound: boolean) {
  // The button is mentioned only for a pinned release, as performToolInstall would refuse another.
  const localDbStep = isPinned(localdb)
    ? `SQL Server Express LocalDB kurun: Araçlar bölümünde "LocalDB’yi indir ve kur" düğmesi Microsoft paketini (${localdb.url}) indirir, imzasını doğrular ve "SqlLocalDB.msi /qn IACCEPTSQLLOCALDBLICENSETERMS=YES" komutuyla kurar (Windows yönetici onayı penceresi açılır).`
    : `SQL Server Express LocalDB’yi elle kurun: Microsoft’un sayfasından (${LOCALDB_DOWNLOAD_PAGE}) SqlLocalDB.msi paketini indirip çalıştırın, sonra "Yeniden denetle" düğmesine basın.`;
  const sqlcmdStep = isPinned(sqlcmd)
    ? `Microsoft go-sqlcmd ${sqlcmd.version} aracını kurun: "go-sqlcmd’yi indir" düğmesi ${sqlcmd.url} dosyasını indirir, SHA-256 özetini (${sqlcmd.sha256}) doğrular ve sqlcmd.exe’yi Zevra veri klasörüne çıkarır.`
    : 'İsterseniz Microsoft go-sqlcmd aracını elle kurun; Zevra onu Program Files altındaki SqlCmd klasöründe bulur.';
  return [
    ...(localDbInstalled ? [] : [localDbStep]),
    ...(sqlcmdFound ? [] : [sqlcmdStep]),
    `İlk geri yüklemede Zevra "${LOCALDB_INSTANCE}" adlı LocalDB örneğini kendisi oluşturur ve başlatır ("SqlLocalDB create ${LOCALDB_INSTANCE} -s").`,
  ];
}

/**
 * Whether the instance runs matters only once LocalDB is installed, so that is asked first.
 */
function localDbNote(installed: boolean, running: boolean): string {
  if (!installed)
    return 'SQL Server Express LocalDB bu bilgisayarda kurulu değil; Kip A (yerel kopya) için gereklidir. Aşağıdaki adımlarla kurun.';
  return running
    ? `LocalDB kurulu; "${LOCALDB_INSTANCE}" örneği çalışıyor.`
    : `LocalDB kurulu; "${LOCALDB_INSTANCE}" örneği ilk geri yüklemede oluşturulur.`;
}

function sqlcmdNote(found: boolean, version: string | null, expected: string): string {
  if (!found)
    return 'go-sqlcmd bulunamadı; Kip A okumaları bu sürede Windows’un yerleşik SqlClient bileşeniyle yapılır.';
  // A version that could not be read is null and never equals the expected text, so it goes on to
  // the line below.
  if (version === expected) return 'go-sqlcmd bulundu (beklenen sürüm).';
  // Without an expected version the && yields the empty text itself, and the bracket is left out.
  // Otherwise a found 1.2 against an expected 1.3 ends in "sürüm 1.2 (beklenen 1.3).".
  return `go-sqlcmd bulundu; sürüm ${version ?? 'okunamadı'}${expected && ` (beklenen ${expected})`}.`;
}

export async function toolsStatus(tools: ToolEnvironment, downloads: ToolDownloads): Promise<ToolStatus> {
  const localDb = await tools.localDb();
  // The instance is looked up only when LocalDB is there; otherwise the value is false without
  // asking.
  const instanceReady = localDb.installed && (await tools.localDbInstanceReady(LOCALDB_INSTANCE));
  const sqlcmd = tools.findSqlcmd();
  const found = sqlcmd !== undefined;
  // Needs the path of the program found, so it is null both when there is none and when its
  // version cannot be told; found keeps the two apart.
  const version = found ? await tools.sqlcmdVersion(sqlcmd.path) : null;
  const expectedVersion = downloads.sqlcmd.version;
  return {
    localdb: {
      ...localDb,
      instanceName: LOCALDB_INSTANCE,
      instanceReady,
      note: localDbNote(localDb.installed, instanceReady),
      downloadPage: LOCALDB_DOWNLOAD_PAGE,
    },
    sqlcmd: {
      found,
      version,
      origin: sqlcmd?.origin ?? null,
      expectedVersion,
      sha256Verified: null,
      note: sqlcmdNote(found, version, expectedVersion),
    },
    sevenZip: { found: tools.find7zip() !== undefined },
    downloads: [downloads.sqlcmd, downloads.localdb],
    steps: setupSteps(downloads, localDb.installed, found),
  };
}
