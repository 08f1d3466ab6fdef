// Reads a staff list from a spreadsheet. A cell that can't be read leaves its row out; it never becomes zero.
import { type StaffRow, wageMinor } from '../../contracts/bordro/inputs.ts';
import { toMinor } from '../../money/minor.ts';
import { bestSheetLayout } from '../../sheets/best-sheet.ts';
import { normalizeImportText, readNumber } from '../../sheets/list-cells.ts';
import {
  type Cell,
  cellText,
  isEmptyRow,
  normalizeText,
  type Row,
  type SheetData,
} from '../../sheets/sheet.ts';
import { normalizeForSearch } from '../../text/folding.ts';
import type { TreasuryKind } from '../kinds.ts';

const HEADER_ALIASES = {
  name: [
    'ad soyad',
    'adi soyadi',
    'ad ve soyad',
    'personel',
    'personel adi',
    'calisan',
    'calisan adi',
    'isim',
    'ad',
    'adi',
  ],
  gross: ['brut', 'brut ucret', 'brut maas', 'aylik brut', 'aylik brut ucret', 'brut tutar'],
  extra: ['ek odeme', 'ek odemeler', 'prim', 'ikramiye', 'prim ikramiye'],
  cumulative: [
    'kumulatif',
    'kumulatif matrah',
    'kumulatif gv matrahi',
    'kumulatif gelir vergisi matrahi',
    'kumulatif vergi matrahi',
    'devreden matrah',
  ],
  days: ['gun', 'prim gunu', 'prim gun', 'gun sayisi', 'sgk gunu', 'prim gun sayisi'],
  treasury: ['hazine indirimi', 'hazine', 'indirim', 'tesvik'],
  disability: ['engellilik', 'engellilik derecesi', 'engel derecesi', 'sakatlik derecesi'],
  sgdp: ['sgdp', 'emekli', 'emekli sgdp'],
} satisfies Record<string, string[]>;
type Field = keyof typeof HEADER_ALIASES;

/** Titles, the company's name and the period may stand above the headings. */
const HEADER_SEARCH_ROWS = 20;

function fieldOf(header: Cell): string | undefined {
  const text = normalizeImportText(header).replace(/ tl$/, '');
  return Object.entries(HEADER_ALIASES).find(([, aliases]) => aliases.includes(text))?.[0];
}

function layoutOf(rows: readonly Row[]) {
  const headerRow = rows
    .slice(0, HEADER_SEARCH_ROWS)
    .findIndex((row) => row.some((cell) => fieldOf(cell) === 'gross'));
  const fields = rows[headerRow]?.map(fieldOf);
  return fields ? { headerRow, fields, matchedCount: fields.filter(Boolean).length } : null;
}

class UnreadableCell extends Error {}

function refuse(what: string, cell: Cell): never {
  throw new UnreadableCell(`${what} okunamadı (“${cellText(cell)}”)`);
}

function moneyOf(cell: Cell, what: string): number | null {
  const { value, error } = readNumber(cell);
  if (!value) return error ? refuse(what, cell) : null;
  return wageMinor.safeParse(Number(toMinor(value))).data ?? refuse(what, cell);
}

function countOf(cell: Cell, what: string, least: number, most: number): number | null {
  const { value, error } = readNumber(cell);
  if (!value && !error) return null;
  return value?.isInteger() && value.gte(least) && value.lte(most) ? value.toNumber() : refuse(what, cell);
}

const NO = ['yok', 'hayir', '-', '0'];
const YES = ['evet', '1'];
const folded = (cell: Cell) => normalizeForSearch(cellText(cell));

function treasuryOf(cell: Cell): TreasuryKind {
  const text = folded(cell);
  if (text.includes('imalat')) return 'imalat';
  if (NO.includes(text)) return 'yok';
  return !text || text.includes('genel') || YES.includes(text) ? 'genel' : refuse('Hazine indirimi', cell);
}

function sgdpOf(cell: Cell): boolean {
  const text = folded(cell);
  if ([...YES, 'x', 'var', 'true'].includes(text)) return true;
  return !text || [...NO, 'false'].includes(text) ? false : refuse('SGDP', cell);
}

function staffRowOf(cell: (field: Field) => Cell): StaffRow {
  const name = normalizeText(cell('name')).slice(0, 200);
  if (/^(genel )?toplam(lar)?$/.test(normalizeImportText(name))) throw new UnreadableCell('toplam satırı');
  const grossMinor = moneyOf(cell('gross'), 'brüt ücret');
  if (!grossMinor) throw new UnreadableCell('brüt ücret yazılı değil');
  return {
    name,
    grossMinor,
    extraPaymentsMinor: moneyOf(cell('extra'), 'ek ödeme'),
    cumulativeBaseMinor: moneyOf(cell('cumulative'), 'kümülatif matrah'),
    days: countOf(cell('days'), 'prim günü', 1, 31),
    treasuryDiscount: treasuryOf(cell('treasury')),
    disabilityDegree: NO.includes(folded(cell('disability')))
      ? 0
      : (countOf(cell('disability'), 'engellilik derecesi', 0, 3) ?? 0),
    sgdp: sgdpOf(cell('sgdp')),
    applyMinimumWageExemption: true,
  };
}

/** None when no sheet has a column of gross wages. */
export function readStaffList(
  sheets: readonly SheetData[],
): { rows: StaffRow[]; skippedRows: number; warnings: string[] } | null {
  const layout = bestSheetLayout(sheets, layoutOf);
  const sheet = layout && sheets[layout.sheetIndex];
  if (!layout || !sheet) return null;
  const rows: StaffRow[] = [];
  const warnings: string[] = [];
  for (const [index, row] of sheet.rows.entries()) {
    if (index <= layout.headerRow || isEmptyRow(row)) continue;
    const cell = (field: Field) => row[layout.fields.indexOf(field)] ?? null;
    try {
      rows.push(staffRowOf(cell));
    } catch (error) {
      if (!(error instanceof UnreadableCell)) throw error;
      const name = normalizeText(cell('name'));
      warnings.push(`${index + 1}. satır${name && ` (${name})`} atlandı: ${error.message}.`);
    }
  }
  const skippedRows = warnings.length;
  const unused = (sheet.rows[layout.headerRow] ?? [])
    .map(cellText)
    .filter((header, column) => header && !layout.fields[column]);
  if (unused.length) warnings.push(`Şu sütunlar tanınmadığı için okunmadı: ${unused.join(', ')}.`);
  return { rows, skippedRows, warnings };
}
