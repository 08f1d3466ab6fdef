/*
 * Turns the tool status into the rows that the install screens list and the installer works
 * through, adding display texts to each download.
 */
import type { InstallableTool, ToolDownload, ToolStatus } from '#shared/contracts/kaynak/araclar.ts';
import { formatFileSize } from '#shared/text/display.ts';

export const LICENSE_CONSENT = 'Lisans koşullarını okudum ve kabul ediyorum';

const PURPOSES: Readonly<Record<InstallableTool, string>> = {
  localdb: 'Yedeklerin ve veri dosyalarının salt okunur kopyasını bu bilgisayarda açar.',
  sqlcmd: 'İsteğe bağlıdır; kopyaların okunmasını hızlandırır.',
};

export interface MissingTool extends ToolDownload {
  sizeText: string;
  purpose: string;
  needsAdmin: boolean;
}

/** In the order in which they are installed. */
export function eksikAraclar({ localdb, sqlcmd, downloads }: ToolStatus, withSqlcmd = true): MissingTool[] {
  // Go-sqlcmd counts as missing only if it is wanted too. With LocalDB installed, go-sqlcmd not
  // found and `withSqlcmd` false, the list is empty.
  const missing = { localdb: !localdb.installed, sqlcmd: withSqlcmd && !sqlcmd.found };
  // The fixed tuple sets the order, whatever the order of `downloads`; a missing tool without a
  // download entry yields no row.
  return (['localdb', 'sqlcmd'] as const)
    .flatMap((tool) => downloads.filter((download) => download.tool === tool && missing[tool]))
    .map((download) => ({
      ...download,
      sizeText: formatFileSize(download.bytes),
      purpose: PURPOSES[download.tool],
      needsAdmin: download.tool === 'localdb',
    }));
}
