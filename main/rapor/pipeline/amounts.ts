// What a saved report keeps of its amounts, by which it is told from one that would print others.
import type { ReportCell, ReportColumnType, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { sha256Of } from '../../parametre/packages/package-file.ts';

export const PRINTED = 'basilan-tutarlar:';

/** "12.345,67 ₺" within the words of a cell. */
const WRITTEN_AMOUNT = /-?[\d.]+,\d{2} (₺|\p{Sc}|[A-Z]{3})/gu;

function amountsOf(cell: ReportCell, type: ReportColumnType | undefined): string[] {
  const value = typeof cell === 'object' && cell !== null ? cell.value : cell;
  if (typeof value === 'string') return value.match(WRITTEN_AMOUNT) ?? [];
  return type === 'para' && value ? [String(value)] : [];
}

function amountsIn(section: ReportSection): string[] {
  if (section.type === 'keyValue') return section.items.flatMap(({ type, value }) => amountsOf(value, type));
  if (section.type !== 'table') return [];
  const { columns, rows, totals = {} } = section;
  return [...rows, totals].flatMap((row) => columns.flatMap(({ key, type }) => amountsOf(row[key], type)));
}

/** Neither their order nor the words beside them count. */
export const printedAmounts = ({ sections }: ReportDocument): string =>
  PRINTED + sha256Of(sections.flatMap(amountsIn).sort().join(' '));
