/*
 * Finds the largest changes that a report's tables already show. degisimAdaylari gathers the
 * nonzero numeric cells of the columns that look like changes, enBuyukDegisimler groups them by
 * unit and ranks a single group, and neOluyor writes the winners as a numbered table or, with no
 * candidate, a paragraph. The cells are quoted as they stand; absolute values serve only the
 * ranking.
 */
import { D, type Decimal } from '#shared/money/decimal.ts';
import type {
  ReportCell,
  ReportColumn,
  ReportColumnType,
  ReportSection,
  TableSection,
} from '#shared/rapor/document.ts';
import { DEFAULT_REPORT_CURRENCY, normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { compareText, foldChars } from '#shared/text/folding.ts';
import { numberedTable } from '../numbered-table.ts';
import { kaynakMetni, type TableReference, UC_SORU_BASLIKLARI } from './tables.ts';

/** The types that can hold a change; among equally many changes the earlier type is told. */
const DEGISIM_TIPLERI: readonly (ReportColumnType | undefined)[] = [
  'para',
  'yuzde',
  'oran',
  'gun',
  'sayi',
  'tamsayi',
];
/** "farklı" is no difference. */
const DEGISIM_DESENI = /fark(?!li\b)|degisim|sapma/;
const EN_COK_DEGISIM = 5;

/**
 * `cell` reaches the answer unchanged, with its sign and status, while `mutlak` is there only to
 * sort by.
 */
interface Change {
  kalem: string;
  sutun: ReportColumn;
  cell: ReportCell;
  mutlak: Decimal;
  kaynak: string;
  currency: string;
  /** Only changes of one unit are ranked together. */
  birim: string;
}

/**
 * The status outranks the value: a cell holding 800 but marked 'eksik' gives null. Text gives null
 * as well, even '900', and so do NaN and infinities, which can't be ranked.
 */
function sayisal(cell: ReportCell): Decimal | null {
  const { value, status } = normalizeCell(cell);
  if (status === 'eksik') return null;
  return typeof value === 'bigint' || (typeof value === 'number' && Number.isFinite(value)) ? D(value) : null;
}

/** A row's texts up to the first with words in it: a code often stands before the name. */
function kalemAdi(
  row: TableSection['rows'][number],
  columns: readonly ReportColumn[],
  index: number,
): string {
  // A column without a type counts as text, and blank texts are dropped before the search for a
  // name.
  const texts = columns
    .filter(({ type = 'metin' }) => type === 'metin')
    .map(({ key }) => String(normalizeCell(row[key]).value ?? '').trim())
    .filter(Boolean);
  // Two letters in a row make a text a name. From "102", "Hesap", "Merkez" the index is 1 and the
  // result "102 Hesap".
  const named = texts.findIndex((text) => /\p{L}{2}/u.test(text));
  // If no text has such letters, findIndex gives -1 and the maximum turns it into 0, so the first
  // text stands alone. With no text at all, the row at index 2 is called "3. satır".
  return texts.slice(0, Math.max(named, 0) + 1).join(' ') || `${index + 1}. satır`;
}

/**
 * Folding lets a label such as "DEĞİŞİM" match the plain pattern. A column without a type is never
 * taken, since the list holds no undefined.
 */
const holdsChanges = ({ key, label, type }: ReportColumn) =>
  DEGISIM_TIPLERI.includes(type) && DEGISIM_DESENI.test(foldChars(`${key} ${label}`));

const degisimAdaylari = (tables: readonly TableReference[]): Change[] =>
  tables.flatMap((reference) => {
    const { columns, rows } = reference.table;
    const kaynak = kaynakMetni(reference);
    const changeColumns = columns.filter(holdsChanges);
    return rows.flatMap((row, index) =>
      changeColumns.flatMap((sutun): Change[] => {
        const cell = row[sutun.key];
        const mutlak = sayisal(cell)?.abs();
        if (!mutlak || mutlak.isZero()) return [];
        // A currency on the cell wins over the column's, so one column can yield several units.
        // The default applies to money only; other types get an empty string.
        const currency =
          normalizeCell(cell).currency ??
          sutun.currency ??
          (sutun.type === 'para' ? DEFAULT_REPORT_CURRENCY : '');
        // Decimals belong to the unit because the answer has one column with one setting for them.
        // Money in TRY without decimals gives "para|TRY|".
        const birim = [sutun.type, currency, sutun.decimals].join('|');
        return [{ kalem: kalemAdi(row, columns, index), sutun, cell, mutlak, kaynak, currency, birim }];
      }),
    );
  });

/**
 * The members of a group share their type, so the first one speaks for all.
 */
const typeRank = ([first]: readonly Change[]) => DEGISIM_TIPLERI.indexOf(first?.sutun.type);

function enBuyukDegisimler(candidates: readonly Change[]): { changes: Change[]; mixed: boolean } {
  // The unit with the most changes wins: two percent changes beat one amount of money. At equal
  // size the order of DEGISIM_TIPLERI decides, then the unit's text, so the same tables give the
  // same answer whatever their order.
  const groups = [...Map.groupBy(candidates, ({ birim }) => birim)].sort(
    ([unitA, a], [unitB, b]) => b.length - a.length || typeRank(a) - typeRank(b) || (unitA < unitB ? -1 : 1),
  );
  // Sorting in place touches only the array that groupBy made, not the caller's candidates. Equal
  // sizes are ordered by name.
  const changes = (groups[0]?.[1] ?? [])
    .sort((a, b) => b.mutlak.comparedTo(a.mutlak) || compareText(a.kalem, b.kalem))
    .slice(0, EN_COK_DEGISIM);
  return { changes, mixed: groups.length > 1 };
}

/** The largest changes that the report's own tables show. */
export function neOluyor(tables: readonly TableReference[]): ReportSection {
  const heading = UC_SORU_BASLIKLARI.ne;
  const { changes, mixed } = enBuyukDegisimler(degisimAdaylari(tables));
  const [largest] = changes;
  if (!largest)
    return {
      type: 'paragraph',
      heading,
      text: 'En büyük değişim hesaplanamadı (eksik): bu raporun tablolarında fark, değişim ya da sapma sütunu yok; tahmin yazılmadı.',
    };
  // Type, decimals and currency of the largest change hold for the whole column, because the
  // listed changes are of one unit.
  const { type = 'sayi', decimals } = largest.sutun;
  const { currency } = largest;
  return numberedTable({
    heading,
    columns: [
      { key: 'kalem', label: 'Kalem', weight: 5 },
      { key: 'olcu', label: 'Ölçü', weight: 3 },
      {
        key: 'degisim',
        label: 'Değişim',
        type,
        weight: 3,
        ...(currency && { currency }),
        ...(decimals !== undefined && { decimals }),
      },
      { key: 'kaynak', label: 'Kaynak bölüm', weight: 5 },
    ],
    rows: changes.map(({ kalem, sutun, cell, kaynak }) => ({
      kalem,
      olcu: sutun.label,
      degisim: cell,
      kaynak,
    })),
    source: `Bu raporun kendi tabloları; değerler olduğu gibi alınır, yeniden hesaplanmaz.${mixed ? ' Farklı birimdeki kalemler karıştırılmadı.' : ''}`,
  });
}
