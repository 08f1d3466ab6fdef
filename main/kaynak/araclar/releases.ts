// The releases that the program may download. Like the maker's keys, they are named when it is built.
import type { InstallableTool, ToolDownload } from '#shared/contracts/kaynak/araclar.ts';

export const LOCALDB_DOWNLOAD_PAGE =
  'https://learn.microsoft.com/sql/database-engine/configure-windows/sql-server-express-localdb';
/**
 * With || an empty setting also falls back to the page.
 */
export const LOCALDB_LICENSE_URL = process.env.ZEVRA_LOCALDB_LISANSI || LOCALDB_DOWNLOAD_PAGE;

/** From "version address bytes digest". */
function releaseOf(setting = '') {
  // A setting that is missing or does not match as a whole throws nothing: the defaults take over,
  // with a size of 0. The release then counts as not pinned, and performToolInstall refuses it
  // before downloading.
  const [, version = '', url = '', bytes = '0', sha256 = ''] =
    /^(\S+) (https:\S+) (\d+) ([0-9a-f]{64})$/i.exec(setting.trim()) ?? [];
  // The pattern also accepts capital letters, but the digest is later compared with !== against
  // lowercase hex.
  return { version, url, bytes: Number(bytes), sha256: sha256.toLowerCase() };
}

const SQLCMD_DOWNLOAD: ToolDownload = {
  tool: 'sqlcmd',
  title: 'Microsoft go-sqlcmd',
  ...releaseOf(process.env.ZEVRA_SQLCMD_PAKETI),
  sha256Note: 'İndirilen dosyanın özeti bu değerle eşleşmezse dosya silinir.',
  license: 'MIT lisansı',
  licenseUrl: null,
};

const LOCALDB_DOWNLOAD: ToolDownload = {
  tool: 'localdb',
  title: 'SQL Server Express LocalDB',
  ...releaseOf(process.env.ZEVRA_LOCALDB_PAKETI),
  sha256Note: 'Özet ve Microsoft imzası doğrulanmadan paket çalıştırılmaz.',
  license: 'Microsoft yazılım lisans koşulları',
  licenseUrl: LOCALDB_LICENSE_URL,
};

export type ToolDownloads = Readonly<Record<InstallableTool, ToolDownload>>;
/**
 * The key must agree with the tool inside, as the installer looks a release up by its key.
 */
export const TOOL_DOWNLOADS: ToolDownloads = { sqlcmd: SQLCMD_DOWNLOAD, localdb: LOCALDB_DOWNLOAD };
