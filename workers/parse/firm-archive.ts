// The archive in which an accounting program backs up its firms' information files, one folder for each firm.
import { stat } from 'node:fs/promises';
import { bosKunye, isKunyeDosyasi, type KunyeKaydi, kunyeAyristir } from '#shared/kaynak/kunye/kunye.ts';
import { decodeTextBytes } from '#shared/text/decode-text.ts';
import { archiveEntries } from './zip-archive.ts';

export const KUNYE_BAYT = 1024 * 1024;
const ARCHIVE_BYTES = 200 * 1024 * 1024;
const MOST_ENTRIES = 20_000;

type ArchivedFirm = Pick<KunyeKaydi, 'klasorAdi' | 'kunye'>;

async function firmsIn(path: string): Promise<ArchivedFirm[]> {
  // Checked before the archive is opened, so a larger file costs no more than a look at its size.
  if ((await stat(path)).size > ARCHIVE_BYTES) return [];
  const firms: ArchivedFirm[] = [];
  let seen = 0;
  for await (const { name, unsafe, read } of archiveEntries(path)) {
    // Skipped entries count as well; the 20,001st discards even the firms already found.
    if (++seen > MOST_ENTRIES) return [];
    // Exactly one folder deep: `A/file` gives a firm `A`, while `A/B/file` has a third part and is
    // passed over.
    const [klasorAdi, file = '', deeper] = name.split('/');
    if (unsafe || !klasorAdi || klasorAdi === '.' || deeper !== undefined || !isKunyeDosyasi(file)) continue;
    const content = await read(KUNYE_BAYT);
    // A record over the limit keeps its firm in the list with a reason; any other failure to read
    // gives up the whole archive.
    if ('bytes' in content) firms.push({ klasorAdi, kunye: kunyeAyristir(decodeTextBytes(content.bytes)) });
    else if (content.failure === 'exceeded')
      firms.push({
        klasorAdi,
        kunye: bosKunye({ neden: 'Firma tanıtım kaydı çok büyük olduğu için okunmadı.' }),
      });
    else return [];
  }
  return firms;
}

/** An archive that can't be read holds no firms. */
export const readFirmArchive = ({ path }: { path: string }): Promise<ArchivedFirm[]> =>
  firmsIn(path).catch(() => []);
