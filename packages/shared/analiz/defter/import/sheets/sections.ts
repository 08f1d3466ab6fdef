// Printed books keep receipts and expenses apart, one below the other.
import { normalizeImportText } from '../../../../sheets/list-cells.ts';
import { type Cell, cellText, type Row, type SheetData } from '../../../../sheets/sheet.ts';
import { BOOK_ENTRY_KIND_DEFS, type BookEntryKind } from '../../entries.ts';
import { BOOK_IMPORT_COLUMN_LABELS } from '../headings/columns.ts';
import { detectBookImportLayout } from '../headings/layout.ts';

const TITLE =
  /^(?:20\d\d )?(?:(?:yili|donemi) )?(?:(?:mal|emtia) (?=satis|al))?(gelir|hasilat|giris|tahsilat|gider|masraf|cikis|odeme|satis|alis|alim)(?:ler|lar)?i?(?: (?:kayitlari|listesi|bolumu|tablosu|sayfasi|faturalari|belgeleri|fisleri))*$|^(kesilen|giden|gelen|alinan) (?:e )?faturalar$/;
const KINDS: Readonly<Record<string, BookEntryKind>> = {
  gelir: 'gelir',
  hasilat: 'gelir',
  giris: 'gelir',
  tahsilat: 'gelir',
  satis: 'emtia_satis',
  kesilen: 'emtia_satis',
  giden: 'emtia_satis',
  alis: 'emtia_alis',
  alim: 'emtia_alis',
  gelen: 'emtia_alis',
  alinan: 'emtia_alis',
};

export function kindOfTitle(cell: Cell): BookEntryKind | null {
  const title = typeof cell === 'string' ? TITLE.exec(normalizeImportText(cell)) : null;
  return title && (KINDS[title[1] ?? title[2] ?? ''] ?? 'gider');
}

const PAYMENTS = /^(?:(tahsilat)|odeme)(?:lar|ler)?i?$/;

interface Sections {
  /** The kind of entry that a title above a row names; one title above all rows merely names the list. */
  kindAt: (at: number) => BookEntryKind | null;
  /**
   * Whether a row stands among the payments of sales or purchases that have a section of their own. What is paid in a
   * list without documents may as well be its other costs.
   */
  isPayment: (at: number, hasDocuments: boolean) => boolean;
}

export function sectionsOf(rows: readonly Row[], headerRow: number): Sections {
  const titles = rows.flatMap((row, at) => {
    const [only, another] = row.filter((cell) => cellText(cell));
    const kind = another === undefined ? kindOfTitle(only) : null;
    return kind ? [{ at, kind, payment: PAYMENTS.exec(normalizeImportText(only)) }] : [];
  });
  const hasSections =
    new Set(titles.map(({ kind }) => kind)).size > 1 || titles.some(({ at }) => at > headerRow + 1);
  const titleOf = (at: number) => titles.findLast((title) => title.at < at);
  return {
    kindAt: (at) => (hasSections && titleOf(at)?.kind) || null,
    isPayment: (at, hasDocuments) => {
      const payment = titleOf(at)?.payment;
      if (!payment || (!payment[1] && !hasDocuments)) return false;
      const paid = payment[1] ? 'emtia_satis' : 'emtia_alis';
      return titles.some(({ kind }) => kind === paid);
    },
  };
}

/** Where titles above the headings and below them tell the kind of each row, nobody is asked for it. */
export function withSectionKinds(sheet: SheetData): SheetData {
  const { rows } = sheet;
  const { headerRow = 0, mapping } = detectBookImportLayout(rows) ?? {};
  const { kindAt } = sectionsOf(rows, headerRow);
  if (!mapping || mapping.kind !== undefined || mapping.expenseAmount !== undefined || !kindAt(headerRow))
    return sheet;
  const width = Math.max(...rows.slice(headerRow).map((row) => row.length));
  return {
    ...sheet,
    rows: rows.map((row, at) => {
      const kind = at < headerRow || row.filter(cellText).length < 2 ? null : kindAt(at);
      if (!kind) return row;
      const told = at === headerRow ? BOOK_IMPORT_COLUMN_LABELS.kind : BOOK_ENTRY_KIND_DEFS[kind].label;
      return [...Array.from({ length: width }, (_, column) => row[column] ?? null), told];
    }),
  };
}
