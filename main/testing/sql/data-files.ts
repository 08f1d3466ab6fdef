// The files in an accounting program's folder, as a fake server attaches and restores them.
import { mkdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { FakeDatabase, FakeServer, FakeTable } from './fake-server.ts';

export const FOLDER_SECRET = 'gizli-parola';
const DATA_FILE_MARK = '\x01\x0f';

export const dataFile = (...tables: FakeTable[]): string => DATA_FILE_MARK + JSON.stringify({ tables });

interface Firm {
  ad: string;
  vkn: string;
  kod?: string;
}

/** The firms that a table knows. A password and a user's name lie beside them, which nobody may read. */
export const kartTablosu = (table: string, firms: readonly Firm[]): FakeTable => ({
  table,
  columns: [
    'FirmaKodu',
    table === 'sirketbilgileri' ? 'Firmaunvani' : 'Adi',
    'Vergino',
    'Sifre',
    'KullaniciAdi',
  ],
  rows: firms.map(({ ad, vkn, kod = 'F1' }) => [kod, ad, vkn, FOLDER_SECRET, 'sentetik-kullanici']),
});

export const cardTable = (ad: string, vkn: string): FakeTable => kartTablosu('bilgifirma', [{ ad, vkn }]);

/** Date, voucher, account, debit, credit. */
export const journalTable = (rows: FakeTable['rows']): FakeTable => ({
  table: 'yevmiye',
  columns: ['Fistar', 'Fisno', 'Gmkod', 'Borclu', 'Alacakli'],
  types: ['datetime', 'varchar', 'varchar', 'decimal', 'decimal'],
  rows,
});

export const accountTable = (rows: FakeTable['rows']): FakeTable => ({
  table: 'hesplan',
  columns: ['Kod', 'Aciklama'],
  rows,
});

export const yearTables = (year: number): FakeTable[] => [
  journalTable([
    [`${year}-01-02`, '1', '102', 90_000, 0],
    [`${year}-01-02`, '1', '500', 0, 90_000],
    [`${year}-03-10`, '2', '120', 41_250.5, 0],
    [`${year}-03-10`, '2', '600', 0, 41_250.5],
  ]),
  accountTable([
    ['102', 'Bankalar'],
    ['120', 'Alıcılar'],
    ['500', 'Sermaye'],
    ['600', 'Yurt İçi Satışlar'],
  ]),
];

const COMMON = ['Toplam', 'Kdvorani', 'Stopajtutari', 'Kod', 'Onay', 'Tip', 'Sifre'];

/** Rows: date, month, net, VAT, total, rate, withholding, code, approval mark, type mark. */
export const incomeTable = (rows: FakeTable['rows']): FakeTable => ({
  table: 'GelirTablosu',
  columns: ['İşlem_Tarihi', 'AY', 'Alinanucret', 'Hesaplanankdv', ...COMMON],
  rows,
});

export const expenseTable = (rows: FakeTable['rows']): FakeTable => ({
  table: 'gidertablosu',
  columns: ['Tarih', 'Ay', 'Masraflar', 'Indirilebilecekkdv', ...COMMON],
  rows,
});

export const firmFile = (...lines: string[]): string =>
  ['[Genel]', ...lines, `SistemSifresi=${FOLDER_SECRET}`].join('\r\n');

/** Before the program's clock in tests. */
const WRITTEN = new Date('2026-01-10T09:00:00Z');

/** Writes the files, by their paths within the folder. */
export function writeFiles(folder: string, files: Readonly<Record<string, string | Uint8Array>>): void {
  for (const [path, content] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true });
    writeFileSync(join(folder, path), content);
    utimesSync(join(folder, path), WRITTEN, WRITTEN);
  }
}

/** What the file holds that the statement attaches or restores; nothing for one that is no data file. */
function contentFor(statement: string): FakeDatabase | undefined {
  const path = /(?:FILENAME|FROM DISK) = N'((?:[^']|'')+)'/.exec(statement)?.[1]?.replaceAll("''", "'");
  if (!path) return undefined;
  try {
    return JSON.parse(readFileSync(path, 'utf8').slice(DATA_FILE_MARK.length));
  } catch {
    return undefined;
  }
}

/** A server without a database of its own. */
export const zirveFixtureServer = (): FakeServer => ({ databases: [], contentFor });
