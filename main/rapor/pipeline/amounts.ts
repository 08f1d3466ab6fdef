// What a saved report keeps of its amounts, by which it is told from one that would print others.
import type { ReportCell, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { sha256Of } from '../../parametre/packages/package-file.ts';

export const PRINTED = 'basilan-tutarlar:';

const plain = (cell: ReportCell) => (typeof cell === 'object' && cell !== null ? cell.value : cell);

function amountsIn(section: ReportSection): ReportCell[] {
  if (section.type === 'keyValue')
    return section.items.flatMap(({ type, value }) => (type === 'para' ? plain(value) : []));
  if (section.type !== 'table') return [];
  const { columns, rows, totals = {} } = section;
  const ofMoney = columns.filter(({ type }) => type === 'para');
  return [...rows, totals].flatMap((row) => ofMoney.map(({ key }) => plain(row[key])));
}

/** What a report keeps of its amounts; their order and the words beside them don't count. */
export const printedAmounts = ({ sections }: ReportDocument): string => {
  const amounts = sections.flatMap(amountsIn).flatMap((amount) => (amount ? String(amount) : []));
  return PRINTED + sha256Of(amounts.sort().join(' '));
};
