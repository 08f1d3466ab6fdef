// One invoice may have several rows: its VAT rates, or its items below it. Rows without a number may only add up others.
import { readNumber } from '../../sheets/list-cells.ts';
import { TOLERATED_MINOR } from '../../sheets/list-total.ts';
import { type Row, widthOf } from '../../sheets/sheet.ts';
import { isVatOf } from '../../sheets/vat-rates.ts';
import type { FaturaSatiri } from './invoice-list.ts';

/** Two suppliers may use the same number. */
export const identityOf = ({
  ettn,
  belgeNo,
  tarih,
  karsiVkn,
  karsiUnvan,
}: Omit<FaturaSatiri, 'rowNo'>): string | null =>
  ettn ?? (belgeNo && `${belgeNo}|${tarih}|${karsiVkn ?? karsiUnvan}`);

const isNear = (a: number, b: number) => Math.abs(a - b) <= TOLERATED_MINOR;
const sumOf = (invoices: readonly FaturaSatiri[], amountOf: (invoice: FaturaSatiri) => number) =>
  invoices.reduce((sum, invoice) => sum + amountOf(invoice), 0);
const ownTotal = ({ matrahMinor, kdvMinor }: FaturaSatiri) => (matrahMinor ?? 0) + (kdvMinor ?? 0);

const partsOf = (invoices: readonly FaturaSatiri[]) =>
  [...Map.groupBy(invoices, (invoice) => identityOf(invoice) || invoice.rowNo).values()].filter(
    ({ length }) => length > 1,
  );

/** Where rows of an invoice hold the total of all of them, the row's own is its base and its VAT. */
export function withOwnTotals(invoices: readonly FaturaSatiri[]): void {
  for (const own of partsOf(invoices)) {
    if (own.some(({ matrahMinor }) => matrahMinor === null)) continue;
    const all = sumOf(own, ownTotal);
    const hasOwn = (part: FaturaSatiri) => isNear(part.toplamMinor, ownTotal(part));
    const areWhole = own.every((part) => hasOwn(part) || isNear(part.toplamMinor, all));
    if (areWhole && !own.every(hasOwn)) for (const part of own) part.toplamMinor = ownTotal(part);
  }
}

/** The items that stand below each invoice, or above it, and make it up, where at least one has several. */
export function itemsBelow(invoices: readonly FaturaSatiri[]): ReadonlySet<FaturaSatiri> {
  const repeated = partsOf(invoices);
  const isMadeUp = (whole: FaturaSatiri | undefined, items: readonly FaturaSatiri[]) =>
    (['toplamMinor', 'matrahMinor', 'kdvMinor'] as const).every((key) =>
      isNear(
        whole?.[key] ?? 0,
        sumOf(items, (item) => item[key] ?? 0),
      ),
    );
  if (!repeated.some(({ length }) => length > 2)) return new Set();
  if (repeated.every(([first, ...items]) => isMadeUp(first, items)))
    return new Set(repeated.flatMap(([, ...items]) => items));
  const areAbove = repeated.every((own) => isMadeUp(own.at(-1), own.slice(0, -1)));
  return new Set(areAbove ? repeated.flatMap((own) => own.slice(0, -1)) : []);
}

/** Rows below each invoice that have numbers of their own, such as those of goods, and make it up. */
export function itemsOfSameDay(
  below: ReadonlyMap<FaturaSatiri, readonly FaturaSatiri[]>,
): ReadonlySet<FaturaSatiri> {
  const groups = [...below];
  const areItems =
    groups.some(([, items]) => items.length > 1) &&
    groups.every(([above, items]) =>
      isNear(
        above.toplamMinor,
        sumOf(items, ({ toplamMinor }) => toplamMinor),
      ),
    );
  return new Set(areItems ? groups.flatMap(([, items]) => items) : []);
}

/** Rows without a number that hold the sum of those since the last one, or of all: each of them does, and one of several. */
export function sumsBetween(invoices: readonly FaturaSatiri[]): ReadonlySet<FaturaSatiri> {
  const found = new Set<FaturaSatiri>();
  let [part, all, count, isOfSeveral] = [0, 0, 0, false];
  for (const invoice of invoices) {
    const { belgeNo, ettn, toplamMinor } = invoice;
    if (belgeNo || ettn) {
      [part, all, count] = [part + toplamMinor, all + toplamMinor, count + 1];
      continue;
    }
    const isSum = [part, all].some((sum) => sum !== 0 && isNear(sum, toplamMinor));
    if (!isSum) return new Set();
    isOfSeveral ||= count > 1;
    found.add(invoice);
    [part, count] = [0, 0];
  }
  return isOfSeveral ? found : new Set();
}

/**
 * Rows in which an invoice goes on, whose day and number its first row alone has. `undated` holds them by that. None where
 * one of them holds what an invoice is made up of, or the sum of all.
 */
export function continuedRows(
  invoices: readonly FaturaSatiri[],
  undated: ReadonlyMap<FaturaSatiri, readonly FaturaSatiri[]>,
  hasText: (item: FaturaSatiri) => boolean,
): readonly FaturaSatiri[] {
  const totalOf = ({ toplamMinor }: FaturaSatiri) => toplamMinor;
  const all = sumOf(invoices, totalOf);
  const isPart = ([above, items]: [FaturaSatiri, readonly FaturaSatiri[]]) => {
    const sum = sumOf(items, totalOf);
    return isNear(sum, above.toplamMinor) || isNear(sum, above.matrahMinor ?? 0);
  };
  // Nothing but amounts may as well be sums: the total beside the first of them tells.
  const isRest = ([above, items]: [FaturaSatiri, readonly FaturaSatiri[]]) =>
    !isNear(above.toplamMinor, ownTotal(above)) &&
    isNear(above.toplamMinor, ownTotal(above) + sumOf(items, ownTotal));
  const rows = [...undated].flatMap((part) => part[1].filter((item) => hasText(item) || isRest(part)));
  const isSum = (row: FaturaSatiri) =>
    isNear(totalOf(row), all) || isNear(totalOf(row), all + sumOf(rows, totalOf) - totalOf(row));
  return [...undated].some(isPart) || rows.some(isSum) ? [] : rows;
}

/**
 * Further rows of invoices whose amounts are the same in each of their rows: those of the whole invoice, where another
 * column has the items that add up to them. Else nothing tells.
 */
export function rowsOfWhole(
  invoices: readonly FaturaSatiri[],
  rows: readonly Row[],
): { further: ReadonlySet<FaturaSatiri>; isProven: boolean } {
  const repeated = partsOf(invoices);
  const isSame = (own: readonly FaturaSatiri[]) =>
    own.every((part) =>
      (['toplamMinor', 'matrahMinor', 'kdvMinor'] as const).every((key) => part[key] === own[0]?.[key]),
    );
  if (!repeated.every(isSame)) return { further: new Set(), isProven: false };
  const itemIn = (part: FaturaSatiri, column: number) =>
    Math.round((readNumber(rows[part.rowNo - 1]?.[column]).value?.toNumber() ?? 0) * 100);
  const areItems = (column: number) =>
    repeated.every((own) => {
      const sum = Math.abs(sumOf(own, (part) => itemIn(part, column)));
      const [matrah, toplam] = [own[0]?.matrahMinor, own[0]?.toplamMinor].map((minor) =>
        Math.abs(minor ?? 0),
      );
      if (!sum || toplam === undefined) return false;
      return matrah
        ? isNear(sum, matrah) || isNear(sum, toplam)
        : isNear(sum, toplam) || isVatOf(toplam - sum, sum);
    });
  const width = widthOf(repeated.map(([first]) => rows[(first?.rowNo ?? 0) - 1] ?? []));
  return {
    further: new Set(repeated.flatMap(([, ...others]) => others)),
    isProven: Array.from({ length: width }, (_, column) => column).some(areItems),
  };
}

/** Whether the last of several rows without a number or a party holds the sum of all others, as a total without a word. */
export function endsWithSum(invoices: readonly FaturaSatiri[]): boolean {
  const last = invoices.at(-1);
  const isNamed = last && (last.belgeNo || last.ettn || last.karsiUnvan || last.karsiVkn);
  const others = sumOf(invoices.slice(0, -1), ({ toplamMinor }) => toplamMinor);
  return invoices.length > 2 && !isNamed && isNear(last?.toplamMinor ?? 0, others);
}
