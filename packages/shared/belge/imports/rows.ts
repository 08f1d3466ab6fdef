/*
 * Turns the rows below a heading into typed records, and gives the reason for each filled row it
 * leaves out. A row is checked in a fixed order: blank, total or count, unreadable fields, refusal
 * by the import's definition, repeat within the file; the first that applies ends its way. What is
 * left gets an identity made of kind, currency and identifying values. excludeKnownIdentities then
 * compares these with the ones already brought in, as exact text, so both sides must be built
 * alike.
 */
import { isTotalRow } from '../../sheets/list-total.ts';
import { cellText, normalizeHeader } from '../../sheets/sheet.ts';
import { readCell } from './cells.ts';
import type {
  ImportCells,
  ImportColumnSpec,
  ImportIssue,
  ImportMapping,
  ImportSpec,
  ParsedImport,
  ParsedImportRow,
} from './import-spec.ts';
import { continuedKey } from './mapping.ts';

interface RowOptions {
  /** The number that the first of the rows has in the file. */
  firstDataRowNo: number;
  /** Of rows without a currency of their own. */
  defaultCurrency: string;
}

/** Reads the rows below the heading; what can't be read or stands there twice becomes an issue. */
export function parseImportRows(
  dataRows: readonly ImportCells[],
  mapping: ImportMapping,
  spec: ImportSpec,
  { firstDataRowNo, defaultCurrency }: RowOptions,
): ParsedImport {
  const rows: ParsedImportRow[] = [];
  const issues: ImportIssue[] = [];
  const blankRowNos: number[] = [];
  // Holds accepted rows only, by identity, so that a repeat can name the row it repeats.
  const firstRowNos = new Map<string, number>();
  // Settled once for the whole file, in the order of the definition's columns, so moving columns
  // about in the file doesn't change an identity.
  const identityKeys = identityColumns(spec, mapping).map(({ key }) => key);
  for (const [index, cells] of dataRows.entries()) {
    const rowNo = firstDataRowNo + index;
    // A cell with nothing but spaces counts as empty. The row still uses up its number, so those
    // after it keep the numbers the user sees in the file.
    if (!cells.some(cellText)) {
      blankRowNos.push(rowNo);
      continue;
    }
    // Has to come before the fields are read: a sum would otherwise be taken for a record or
    // reported for its missing fields. The count is compared with the rows accepted so far.
    if (isTotalRow(cells, namedIn(cells, mapping, spec)) || isCount(cells, rows.length)) {
      issues.push({ rowNo, kind: 'hatali', column: null, ...TOTAL_ROW });
      continue;
    }
    const { raw, typed: read, errors } = readRow(cells, mapping, spec, defaultCurrency);
    // Each unreadable field gives an issue of its own, so one row can have several. Its identity
    // isn't noted, so a later, readable row with the same number is still accepted.
    if (errors.length) {
      issues.push(...errors.map((error) => ({ rowNo, kind: 'hatali' as const, ...error })));
      continue;
    }
    // The refusal, the identity and the stored row all work with the settled values; `raw` stays
    // as it was read.
    const typed = spec.settle?.(read) ?? read;
    const refusal = spec.refusal?.(typed);
    if (refusal) {
      issues.push({ rowNo, kind: 'hatali', column: null, reason: refusal, fix: REFUSED_FIX });
      continue;
    }
    // The currency is part of the identity, so the same number in TRY and in USD makes two
    // records: "cek|TRY|A1" and "cek|USD|A1".
    const currency = typed.currency ?? defaultCurrency.toUpperCase();
    const identity = [spec.kind, currency, ...identityKeys.map((key) => typed[key] ?? '')].join('|');
    const firstRowNo = firstRowNos.get(identity);
    if (firstRowNo !== undefined) {
      issues.push(repeated(rowNo, firstRowNo));
      continue;
    }
    // Reached by accepted rows only, and never overwritten: a third copy is also told the number
    // of the first.
    firstRowNos.set(identity, rowNo);
    rows.push({ rowNo, raw, typed, identity });
  }
  return { rows, issues, blankRowNos };
}

const TOTAL_ROW = {
  reason: 'Toplam satırı.',
  fix: 'Bu satır bir kayıt değil, öbürlerinin toplamıdır; yapmanız gereken bir şey yok.',
};

const REFUSED_FIX =
  'Satırı kaynak dosyada düzeltip dosyayı yeniden seçin; düzeltmezseniz bu satır alınmaz, ötekiler alınır.';

/** Below some lists stands only how many rows they have. */
const isCount = (cells: ImportCells, rowCount: number): boolean => {
  // Empty cells are dropped first, so the number may stand in any column. It takes at least two
  // accepted rows, since a lone 1 below a single row may well be a record.
  const [only, another] = cells.map(cellText).filter(Boolean);
  return rowCount > 1 && another === undefined && only === String(rowCount);
};

/** What a row says in the fields that it fills with words, but for a total. */
const namedIn = (cells: ImportCells, mapping: ImportMapping, { columns }: ImportSpec): string =>
  columns
    .filter(({ kind }) => kind === 'text')
    .map(({ key }) => normalizeHeader(cells[mapping[key] ?? -1]))
    .filter((text) => /[a-z]/.test(text) && !text.includes('toplam'))
    .join(' ');

/**
 * Column 0 is a mapped one, so the test is for a number and not for a truthy value.
 */
const isMapped = (mapping: ImportMapping, { key }: ImportColumnSpec) => typeof mapping[key] === 'number';

/** All mapped fields where the file has none of those that identify a row: else every row would be the same. */
function identityColumns({ columns }: ImportSpec, mapping: ImportMapping): ImportColumnSpec[] {
  const mapped = columns.filter((column) => isMapped(mapping, column));
  const identifying = mapped.filter(({ identity }) => identity);
  return identifying.length ? identifying : mapped;
}

/**
 * Goes through all fields instead of stopping at the first fault, so the user learns of every one
 * at once. Optional fields without a column are simply absent from the result, except for the
 * currency.
 */
function readRow(cells: ImportCells, mapping: ImportMapping, spec: ImportSpec, defaultCurrency: string) {
  const raw: Record<string, string> = {};
  const typed: Record<string, string> = {};
  const errors: Pick<ImportIssue, 'column' | 'reason' | 'fix'>[] = [];
  for (const column of spec.columns) {
    const { key, kind } = column;
    const index = mapping[key] ?? null;
    if (index !== null) {
      const cell = readCell(column, cells[index]);
      raw[key] = cell.raw;
      typed[key] = cell.typed;
      if (cell.error) errors.push({ column: key, ...cell.error });
      const begun = continuedKey(key);
      if (begun) {
        // "Ada" in "ad" and "Ak" in "ad.2" make "Ada Ak" in "ad"; an empty half leaves no stray
        // space. The definition must list "ad" before "ad.2", as reading "ad" later would
        // overwrite the joined value.
        raw[begun] = [raw[begun], cell.raw].filter(Boolean).join(' ');
        typed[begun] = [typed[begun], cell.typed].filter(Boolean).join(' ');
      }
    } else if (kind === 'currency') {
      // A currency field without a column takes the default, so that the row still tells its
      // currency.
      raw[key] = defaultCurrency;
      typed[key] = defaultCurrency.toUpperCase();
    }
  }
  return { raw, typed, errors };
}

const repeated = (rowNo: number, firstRowNo: number): ImportIssue => ({
  rowNo,
  kind: 'mukerrer-dosya',
  column: null,
  reason: `Bu satır dosyadaki ${firstRowNo}. satırla aynı bilgileri taşıyor.`,
  fix: 'Gerçekten ayrı bir kayıtsa belge numarası gibi ayırt edici bir sütunu eşlemeye ekleyin; aynı kayıtsa satırı dosyadan çıkarın. Satır uygulamaya alınmadı.',
});

/** Leaves out the rows that an earlier import has brought in. */
export function excludeKnownIdentities(
  rows: readonly ParsedImportRow[],
  known: ReadonlySet<string>,
): { rows: ParsedImportRow[]; issues: ImportIssue[] } {
  // Both lists use the same test on the identity, so each row ends up in exactly one of them, and
  // the file's order is kept.
  return {
    rows: rows.filter(({ identity }) => !known.has(identity)),
    issues: rows
      .filter(({ identity }) => known.has(identity))
      .map(({ rowNo }) => ({
        rowNo,
        kind: 'mukerrer-gecmis',
        column: null,
        reason: 'Aynı bilgileri taşıyan bir satır daha önce bu şirkete aktarılmış.',
        fix: 'Aynı veri ikinci kez eklenmez. Gerçekten yeni bir kayıtsa ayırt edici bir sütun ekleyin; önceki işlemi İçe Aktarma Geçmişi ekranından inceleyin.',
      })),
  };
}
