// A year's voucher tables, which refer to each other by id, as the lines that any source gives.
import { foldChars } from '../../text/folding.ts';
import type { ChartAccount } from '../sync/derive.ts';
import type { SourceLine } from '../sync/tally.ts';
import { GMS_SUTUNLARI, GMS_TABLOLARI } from './layout.ts';
import { dayOf, type XmlKaydi, xmlKayitlariGez } from './xml-rows.ts';

type Column = keyof typeof GMS_SUTUNLARI;

function cellOf(row: XmlKaydi, column: Column): string | null {
  for (const name of GMS_SUTUNLARI[column]) if (row.has(name)) return row.get(name) ?? null;
  return null;
}

/** Ids may be GUIDs, in either case. */
const keyOf = (id: string | null | undefined) => id?.toLowerCase() ?? '';

function byId<Value>(text: string | null, read: (row: XmlKaydi) => Value | undefined): Map<string, Value> {
  const found = new Map<string, Value>();
  for (const row of xmlKayitlariGez(text ?? '')) {
    const [key, value] = [keyOf(row.get('ID')), read(row)];
    if (key && value) found.set(key, value);
  }
  return found;
}

const gmsHesapPlaniOku = (text: string | null) =>
  byId(text, (row): ChartAccount | undefined => {
    const code = row.get('KOD');
    return code ? [code, row.get('HESAP_ADI') ?? null] : undefined;
  });

/** A code alone seldom tells an opening voucher. */
const gmsFisTipleriOku = (text: string | null) => byId(text, (row) => row.get('ACIKLAMA') ?? row.get('KOD'));

const NEEDED = [
  ['d', 'fiş tarihi'],
  ['a', 'hesap kodu'],
  ['dr', 'borç'],
  ['cr', 'alacak'],
] as const;

/** Takes the tables that the lines refer to, and then the lines piece by piece. */
export function voucherReader(tables: {
  fisBaslik: string;
  hesapPlani: string | null;
  fisTipi: string | null;
}) {
  const accounts = gmsHesapPlaniOku(tables.hesapPlani);
  const types = gmsFisTipleriOku(tables.fisTipi);
  const headers = byId(tables.fisBaslik, (row) => ({
    d: dayOf(row.get('TARIH')),
    v: cellOf(row, 'fisNo') ?? row.get('ID') ?? null,
    t: types.get(keyOf(cellOf(row, 'fisTipi'))) ?? null,
    x: cellOf(row, 'aciklama'),
  }));
  const typesNamed = (word: string) => [...types.values()].filter((name) => foldChars(name).includes(word));
  let unseen = [...NEEDED];
  let columns: string[] | undefined;

  function lineOf(row: XmlKaydi): SourceLine {
    columns ??= [...row.keys()];
    const { d = null, v = null, t = null, x = null } = headers.get(keyOf(cellOf(row, 'fis'))) ?? {};
    const a = accounts.get(keyOf(cellOf(row, 'hesap')))?.[0] ?? cellOf(row, 'hesapKodu');
    const [dr, cr, b] = [cellOf(row, 'borc'), cellOf(row, 'alacak'), cellOf(row, 'belgeNo')];
    return { d, v, a, dr, cr, t, x: cellOf(row, 'aciklama') ?? x, b };
  }

  return {
    voucherCount: headers.size,
    chart: accounts.size ? [...accounts.values()] : null,
    types: { openingValues: typesNamed('acilis'), closingValues: typesNamed('kapanis') },
    linesOf(piece: string): SourceLine[] {
      const lines = Array.from(xmlKayitlariGez(piece), lineOf);
      unseen = unseen.filter(([field]) => !lines.some((line) => line[field]));
      return lines;
    },
    /** What no line had is a column under a name that isn't known; it must not be read as zeros. */
    misunderstanding: (): string | null =>
      columns && unseen.length
        ? `Fiş satırlarında ${unseen.map(([, label]) => label).join(', ')} bulunamadı (${GMS_TABLOLARI.fisSatir} sütunları: ${columns.slice(0, 30).join(', ')}).`
        : null,
  };
}
