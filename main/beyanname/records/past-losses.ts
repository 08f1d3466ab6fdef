import { buildIncomeStatement } from '#shared/analiz/tablolar/income/build.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { isBalancingLine } from '#shared/belge/taninma/beyanname/balancing-entry.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { type Figure, figure, partial } from '#shared/money/figure.ts';
import { decimalToMinor, fromMinor, sumMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { corporateTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { formatTRY } from '#shared/text/display.ts';
import { exemptDividends } from '#shared/vergi/dividends.ts';
import { notDeductibleOf } from '#shared/vergi/kkeg.ts';
import {
  type BookedYear,
  exemptFirst,
  lossesUntil,
  NOT_DEDUCTIBLE_SINCE,
  untoldYears,
  type YearResult,
} from '#shared/vergi/past-losses.ts';
import { parseWireJson } from '#shared/wire/worker-wire.ts';
import type { Db } from '../../db/connection.ts';
import { listTrialBalances } from '../../db/stores/analiz/trial-balances.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import {
  companyTypeOfYear,
  partOfYear,
  partsBefore,
  periodsOfFiscalYear,
} from '../../db/stores/sirket/fiscal-years.ts';
import { knownTo } from './carried-vat.ts';

interface CorporateResult extends YearResult {
  part: string | null;
  /** None of a year that only the books tell. */
  returnId?: string;
  /** The result before what may not be deducted, as the return declares it. */
  commercialMinor?: number | undefined;
  /** Whether tax was paid of it. */
  hasBase?: boolean;
  /** Whether what may not be deducted is in the result. */
  isWhole?: boolean;
  /** The next year's return, of a year that only its column for the year before tells. */
  printedIn?: string;
}

const isOf = (one: { year: number; part: string | null }) => (other: { year: number; part: string | null }) =>
  one.year === other.year && one.part === other.part;

function declaredResults(
  db: Db,
  companyId: string,
  booked: readonly BookedYear[],
  knownBy?: DeclarationRow,
): CorporateResult[] {
  return listDeclarations(db, { companyId, kinds: ['kurumlar'], statuses: ['verildi'] }).flatMap((row) => {
    const known = knownBy && knownTo(db, knownBy, row);
    const { ticariKarMinor, kkegMinor, matrahMinor } = storedTotals(known ?? row);
    const hasBase = matrahMinor !== undefined && matrahMinor > 0;
    if (ticariKarMinor === undefined && !hasBase) return [];
    // What may not be deducted is added to a year's own result before it is taxed.
    const year = Number(row.periodLabel);
    const part = partOfYear(db, companyId, year, row.periodId);
    const books = booked.find(isOf({ year, part }));
    const notDeductible = kkegMinor ?? books?.notDeductibleMinor ?? 0;
    const resultMinor = (ticariKarMinor ?? 0) + notDeductible - (books?.dividendsMinor ?? 0);
    const isWhole = hasBase || kkegMinor !== undefined;
    // A base below the result was lowered by no more than that holds; another one tells of income that the result lacks.
    const isTaxed = hasBase && (ticariKarMinor === undefined || resultMinor < matrahMinor - 100);
    return {
      year,
      part,
      returnId: row.id,
      resultMinor,
      commercialMinor: ticariKarMinor,
      isTaxed,
      hasBase,
      baseMinor: matrahMinor,
      isWhole,
      tellsCosts: notDeductible > 0 || kkegMinor !== undefined,
    };
  });
}

/** The statements of the year before that a year's return prints beside its own. */
function linesBefore(db: Db, companyId: string, year: number): ParsedMizanLine[] {
  const printed = periodsOfFiscalYear(db, companyId, year)
    .flatMap(({ id }) => listTrialBalances(db, { periodId: id, statuses: ['taslak', 'analiz_edildi'] }))
    .find(({ detectedKind, previousLinesJson }) => detectedKind === 'BEYANNAME' && previousLinesJson);
  const lines = parseWireJson<ParsedMizanLine[]>(printed?.previousLinesJson) ?? [];
  return lines.filter((line) => !isBalancingLine(line));
}

/** Some programs print whole lira. */
const ROUNDED_MINOR = 100_00;

/** A year that was corrected since, or misread: its own return and the next one's column for it differ. */
function printedOtherwise(
  db: Db,
  companyId: string,
  { year, part, commercialMinor }: CorporateResult,
): string | null {
  if (part || commercialMinor === undefined) return null;
  const { available, profitBeforeTax } = buildIncomeStatement(linesBefore(db, companyId, year + 1));
  const isSame = Math.abs(decimalToMinor(profitBeforeTax) - commercialMinor) <= ROUNDED_MINOR;
  return !available || isSame
    ? null
    : `${year + 1} beyannamesinin önceki dönem kolonu ${year} için ${formatTRY(profitBeforeTax.abs())} ${profitBeforeTax.isNegative() ? 'zarar' : 'kâr'} gösteriyor.`;
}

/**
 * The loss that the earliest known return prints for the year before it. Where that return has a tax base, nothing is left
 * of it.
 */
function printedBefore(
  db: Db,
  companyId: string,
  earliest: CorporateResult | undefined,
): CorporateResult | null {
  if (!earliest?.returnId || earliest.part || earliest.hasBase) return null;
  const year = earliest.year - 1;
  const type = companyTypeOfYear(db, companyId, year);
  if (!type || corporateTaxExemption(type)) return null;
  const lines = linesBefore(db, companyId, earliest.year);
  const result = buildIncomeStatement(lines)
    .profitBeforeTax.plus(notDeductibleOf(lines))
    .minus(exemptDividends(lines));
  return result.isNegative()
    ? { year, part: null, resultMinor: decimalToMinor(result), printedIn: earliest.returnId }
    : null;
}

export interface LossGround {
  /** What of each year's profit was exempt: it uses up no loss, and a loss is greater by it. */
  exemptMinor: ReadonlyMap<number, number>;
  /** What the books say, for what the returns don't tell. */
  bookedYears: readonly BookedYear[];
}

interface Asked {
  companyId: string;
  year: number;
  periodId: string | null;
}

/** The results before a year, the oldest first. */
function resultsBefore(
  db: Db,
  { companyId, year, periodId }: Asked,
  { exemptMinor, bookedYears }: LossGround,
  knownBy?: DeclarationRow,
): CorporateResult[] {
  const declared = declaredResults(db, companyId, bookedYears, knownBy);
  const booked = bookedYears
    .filter((books) => !declared.some(isOf(books)))
    .map(
      ({ profitMinor, notDeductibleMinor, dividendsMinor, ...of }): CorporateResult => ({
        ...of,
        resultMinor: profitMinor + notDeductibleMinor - dividendsMinor,
      }),
    );
  const before = partsBefore(db, companyId, year, periodId).map(({ id }) => id);
  const known = [...declared, ...booked]
    .filter((result) => result.year < year || (result.year === year && before.includes(result.part ?? '')))
    .toSorted((a, b) => a.year - b.year);
  // The year's own return prints the year before it, too.
  const ofYear = declared.find((result) => result.year === year && !before.includes(result.part ?? ''));
  return [printedBefore(db, companyId, known[0] ?? ofYear) ?? [], known].flat().map((of) => {
    const exempt = exemptMinor.get(of.year) ?? 0;
    const isExempt = of.hasBase && exempt !== 0;
    const isTaxed = of.isTaxed || isExempt;
    return { ...of, resultMinor: of.resultMinor - exempt, isTaxed, ...(isExempt && { baseMinor: 0 }) };
  });
}

/** A loss as the balance sheet holds it, as it could be taken off at first, and what the profits since have used of that. */
export interface KnownLoss {
  year: number;
  bookedMinor: number;
  declaredMinor: number;
  usedMinor: number;
}

/** What a year may take off of the losses before it, and what has expired; of the returns as a later one knew them. */
export function corporateLosses(db: Db, asked: Asked, ground: LossGround, knownBy?: DeclarationRow) {
  const results = resultsBefore(db, asked, ground, knownBy);
  const { all, left, expired, perhapsMinor } = lossesUntil(results, asked.year);
  const known = results.flatMap((of): KnownLoss | [] => {
    const { year, resultMinor, commercialMinor = ground.bookedYears.find(isOf(of))?.profitMinor } = of;
    const loss = all.find((one) => one.of === of);
    const declaredMinor = loss ? -resultMinor : 0;
    const bookedMinor = Math.max(-(commercialMinor ?? resultMinor), 0);
    const usedMinor = declaredMinor - (loss?.leftMinor ?? 0);
    return declaredMinor || bookedMinor ? { year, bookedMinor, declaredMinor, usedMinor } : [];
  });
  return {
    leftMinor: left.reduce((sum, { leftMinor }) => sum + leftMinor, 0),
    perhapsMinor,
    expired,
    known,
    years: new Set(results.map(({ year }) => year)),
    /** The last year that was taxed: nothing is left of any loss before it, known or not. */
    taxedIn: results.findLast(({ hasBase }) => hasBase)?.year,
  };
}

/**
 * What is left of a corporation's losses before a year: a profit uses up the earliest first. A liquidation takes off the loss of
 * the months before it, too, though these bear the same year's name (KVK md. 17/4-c).
 */
export function beyanEdilenZarar(
  db: Db,
  asked: Asked,
  ground: LossGround,
): { label: string; figure: Figure } | null {
  const { companyId, year } = asked;
  const { exemptMinor, bookedYears } = ground;
  const results = resultsBefore(db, asked, ground);
  const { left, forgotten } = lossesUntil(results, year);
  const oldest = left[0] ?? forgotten[0];
  if (!oldest) return null;
  // A later profit has used up a printed loss first, and left the more of the others.
  const hasEarned = results.some(({ resultMinor }) => resultMinor > 0);
  const since = results.filter((result) => result.year >= oldest.of.year || (result.printedIn && hasEarned));
  const undeclared = [
    ...since.flatMap((result) => (result.returnId ? [] : result.year)),
    ...untoldYears(results, left, year),
  ].toSorted((a, b) => a - b);
  const missing = [
    ...forgotten.map(({ of, forgottenMinor, isUnsure }) =>
      isUnsure
        ? `${of.year} beyannamesinin kanunen kabul edilmeyen giderleri; onlarsız ${formatTRY(fromMinor(forgottenMinor))} geçmiş yıl zararının düşülüp düşülmediği bilinmiyor`
        : `${of.year} beyannamesi ${formatTRY(fromMinor(forgottenMinor))} geçmiş yıl zararı düşülmeden vergilendirilmiş; bu kadarı sonraki yıllarda düşülemez, düzeltme beyannamesi verin`,
    ),
    ...(undeclared.length ? [`${undeclared.join(', ')} kurumlar vergisi beyannamesi`] : []),
    ...(since.some(({ isWhole }) => !isWhole) ? [NOT_DEDUCTIBLE_SINCE] : []),
    ...left.flatMap(({ of }) => printedOtherwise(db, companyId, of) ?? []),
  ];
  const sum = fromMinor(sumMinor(left.map(({ leftMinor }) => leftMinor)));
  const sources = left.flatMap(({ of, leftMinor }) => {
    const id = of.returnId ?? of.printedIn;
    const label = of.printedIn
      ? `Kurumlar vergisi beyannamesi ${of.year + 1}, önceki dönem kolonu`
      : `Kurumlar vergisi beyannamesi ${of.year}`;
    return id ? src('kayit', id, label, { amount: fromMinor(leftMinor), table: 'declarations' }) : [];
  });
  const dividends = bookedYears.some(({ dividendsMinor }) => dividendsMinor)
    ? ' İştirak kazançları her yılın kazancından önce düşüldü (KVK md. 5/1-a).'
    : '';
  const note = `Sonraki yılların kazancı düşüldü; kanunen kabul edilmeyen giderler düşülecek zararı azaltır (KVK md. 9).${exemptFirst(exemptMinor)}${dividends}`;
  const yearsOf = (isThere: (of: CorporateResult) => unknown) =>
    [...new Set(left.flatMap(({ of }) => (isThere(of) ? of.year : [])))].join(', ');
  const declaredYears = yearsOf(({ returnId }) => returnId);
  const printedYear = yearsOf(({ printedIn }) => printedIn);
  const bookedOnly = yearsOf(({ returnId, printedIn }) => !returnId && !printedIn);
  const places = [
    declaredYears && `${declaredYears} beyannamesindeki`,
    printedYear && `önceki dönem (${printedYear}) kolonundaki`,
    bookedOnly && `${bookedOnly} defterlerindeki`,
  ];
  return {
    label: `${places.filter(Boolean).join(' ve ')} ticari zarar`,
    figure: missing.length
      ? partial(sum, sources, missing, 'para', note)
      : figure(sum, sources, { unit: 'para', note }),
  };
}
