// “Malzeme (KDV %20 dahil)” beside “Yemek (KDV %10 dahil)”: as the sales of their rates none of them tells its side any more.
import { namesTotal } from '../../../../../sheets/list-total.ts';
import { cellText, type Row } from '../../../../../sheets/sheet.ts';
import { SALES_KINDS } from '../../../entries.ts';
import { kindColumns } from '../../kinds/kind-columns.ts';
import type { BookList } from '../../list/book-list.ts';
import { rateToldIn } from '../../vat/vat-headings.ts';
import { ask, type Remark } from '../remark.ts';
import { sumIn } from '../told/column-sums.ts';
import { IF_SPENT } from '../told/sides-asked.ts';

/** Income that would be asked about without its rate is so with it. */
export function ratedCostRemarks({ given, rows, headerRow, defaultKind, isByKinds }: BookList): Remark[] {
  const own = given ?? rows;
  const headings = Array.from(own[headerRow] ?? []);
  const rated = headings.flatMap((heading, column) => {
    const told = rateToldIn(heading);
    return told ? [{ column, bare: told.bare }] : [];
  });
  const isOfIncome = defaultKind !== null && SALES_KINDS.includes(defaultKind);
  if (isByKinds || !isOfIncome || rated.length < 2) return [];
  const bare = rated.reduce<Row>((given, one) => given.with(one.column, one.bare), headings);
  const columns = kindColumns(own.with(headerRow, bare), headerRow).filter(
    ({ column, kind, isLikeCost }) =>
      kind === null && isLikeCost && rated.some((one) => one.column === column),
  );
  const below = own.slice(headerRow + 1).filter((row) => !row.some(namesTotal));
  return ask(
    columns.map(({ column }) => ({ heading: cellText(headings[column]) })),
    'Gelir sayılan sütunların (toplam {toplam}) başlığı gelir olduğunu söylemiyor: {sütunlar}.',
    IF_SPENT,
    sumIn(below, columns),
  );
}
