import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { type Figure, figure, partial } from '#shared/money/figure.ts';
import { fromMinor, sumMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import {
  type BookedYear,
  exemptFirst,
  NOT_DEDUCTIBLE_SINCE,
  remainingLosses,
  untoldYears,
  type YearResult,
} from '#shared/vergi/past-losses.ts';
import type { Db } from '../../db/connection.ts';
import { listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { partOfYear, partsBefore } from '../../db/stores/sirket/fiscal-years.ts';

interface CorporateResult extends YearResult {
  part: string | null;
  /** None of a year that only the books tell. */
  returnId?: string;
  /** Whether what may not be deducted is in the result. */
  isWhole?: boolean;
}

const isOf = (one: { year: number; part: string | null }) => (other: { year: number; part: string | null }) =>
  one.year === other.year && one.part === other.part;

function declaredResults(db: Db, companyId: string, booked: readonly BookedYear[]): CorporateResult[] {
  return listDeclarations(db, { companyId, kinds: ['kurumlar'], statuses: ['verildi'] }).flatMap((row) => {
    const { ticariKarMinor, kkegMinor, matrahMinor = 0 } = storedTotals(row);
    const isTaxed = matrahMinor > 0;
    if (ticariKarMinor === undefined && !isTaxed) return [];
    // What may not be deducted is added to a year's own result before it is taxed.
    const year = Number(row.periodLabel);
    const part = partOfYear(db, companyId, year, row.periodId);
    const books = booked.find(isOf({ year, part }));
    const notDeductible = kkegMinor ?? books?.notDeductibleMinor ?? 0;
    const resultMinor = (ticariKarMinor ?? 0) + notDeductible - (books?.dividendsMinor ?? 0);
    const isWhole = isTaxed || kkegMinor !== undefined;
    return { year, part, returnId: row.id, resultMinor, isTaxed, isWhole };
  });
}

/**
 * What is left of a corporation's losses before a year: a profit uses up the earliest first. A liquidation takes off the loss of
 * the months before it, too, though these bear the same year's name (KVK md. 17/4-c).
 */
export function beyanEdilenZarar(
  db: Db,
  { companyId, year, periodId }: { companyId: string; year: number; periodId: string | null },
  /** What of each year's profit was exempt: it uses up no loss, and a loss is greater by it. */
  exemptMinor: ReadonlyMap<number, number>,
  /** What the books say, for what the returns don't tell. */
  bookedYears: readonly BookedYear[],
): { label: string; figure: Figure } | null {
  const declared = declaredResults(db, companyId, bookedYears);
  const booked = bookedYears
    .filter((books) => !declared.some(isOf(books)))
    .map(
      ({ profitMinor, notDeductibleMinor, dividendsMinor, ...of }): CorporateResult => ({
        ...of,
        resultMinor: profitMinor + notDeductibleMinor - dividendsMinor,
      }),
    );
  const before = partsBefore(db, companyId, year, periodId).map(({ id }) => id);
  const results = [...declared, ...booked]
    .filter((result) => result.year < year || (result.year === year && before.includes(result.part ?? '')))
    .map((of) => ({ ...of, resultMinor: of.resultMinor - (exemptMinor.get(of.year) ?? 0) }))
    .toSorted((a, b) => a.year - b.year);
  const left = remainingLosses(results, year);
  const [oldest] = left;
  if (!oldest) return null;
  const since = results.filter((result) => result.year >= oldest.of.year);
  const undeclared = [
    ...since.flatMap((result) => (result.returnId ? [] : result.year)),
    ...untoldYears(results, left, year),
  ].toSorted((a, b) => a - b);
  const missing = [
    ...(undeclared.length ? [`${undeclared.join(', ')} kurumlar vergisi beyannamesi`] : []),
    ...(since.some(({ isWhole }) => !isWhole) ? [NOT_DEDUCTIBLE_SINCE] : []),
  ];
  const sum = fromMinor(sumMinor(left.map(({ leftMinor }) => leftMinor)));
  const sources = left.flatMap(({ of, leftMinor }) =>
    of.returnId
      ? src('kayit', of.returnId, `Kurumlar vergisi beyannamesi ${of.year}`, {
          amount: fromMinor(leftMinor),
          table: 'declarations',
        })
      : [],
  );
  const dividends = bookedYears.some(({ dividendsMinor }) => dividendsMinor)
    ? ' İştirak kazançları her yılın kazancından önce düşüldü (KVK md. 5/1-a).'
    : '';
  const note = `Sonraki yılların kazancı düşüldü; kanunen kabul edilmeyen giderler düşülecek zararı azaltır (KVK md. 9).${exemptFirst(exemptMinor)}${dividends}`;
  const yearsOf = (isDeclared: boolean) =>
    [...new Set(left.flatMap(({ of }) => (Boolean(of.returnId) === isDeclared ? of.year : [])))].join(', ');
  const places = [
    yearsOf(true) && `${yearsOf(true)} beyannamesindeki`,
    yearsOf(false) && `${yearsOf(false)} defterlerindeki`,
  ];
  return {
    label: `${places.filter(Boolean).join(' ve ')} ticari zarar`,
    figure: missing.length
      ? partial(sum, sources, missing, 'para', note)
      : figure(sum, sources, { unit: 'para', note }),
  };
}
