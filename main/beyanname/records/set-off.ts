// Whether a return sets off what was paid in advance and withheld, and no more than that.
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce } from '#shared/data/steps.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { taxesNamedIn } from '#shared/parametre/tax-deadline.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { isWithheldTax, PREPAID_TAX_ACCOUNTS, PREPAID_TAX_OF_WORKS } from '#shared/vergi/withheld-tax.ts';
import type { Db } from '../../db/connection.ts';
import { latestRunRef } from '../../db/stores/analiz/analysis-runs.ts';
import { bookedPeriod } from '../../db/stores/analiz/held-period.ts';
import { guncelMizan } from '../../db/stores/analiz/trial-balances.ts';
import { withheldByVouchers } from '../../db/stores/belge/withheld-tax.ts';
import type { DeclarationRow } from '../../db/stores/beyanname/declarations.ts';
import { companyYears, namedFiscalYear, taxQuartersOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listFiscalPeriods } from '../../db/stores/sirket/periods.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { type MizanSatiri, mizanSatirlari } from '../../vergi/girdiler/analysis.ts';
import { geciciVergiTakvimi } from '../../vergi/girdiler/saved.ts';
import { withheldOnBalances } from '../../vergi/girdiler/withheld.ts';
import { beyanEdilenGeciciVergi, type QuarterReturn, returnsOf } from './provisional-tax.ts';

/** Returns round their kuruş. */
const ROUNDED_MINOR = 100;
/** Banks withhold a few lira that many never book. */
const UNBOOKED_MINOR = 100_00;
/** Who has always paid in time has so much less to pay (GVK mükerrer md. 121). */
const PROMPT_PAYERS_SHARE = 0.05;

const [, PREPAID_OF_CLOSED_YEAR = ''] = PREPAID_TAX_ACCOUNTS;

const tl = formatMoneyMinor;
const highestOf = (returns: readonly QuarterReturn[]) =>
  Math.max(0, ...returns.map(({ totals }) => totals.hesaplananMinor ?? 0));
const dueOf = (returns: readonly QuarterReturn[]) =>
  returns.reduce((sum, { totals }) => sum + (totals.odenecekMinor ?? 0), 0);
const areTold = (returns: readonly QuarterReturn[]) =>
  returns.every(({ totals }) => totals.hesaplananMinor !== undefined && totals.odenecekMinor !== undefined);

/** The trial balance of a fiscal year that ends next after a day. */
function runUntil(db: Db, companyId: string, { startDate, endDate }: Days) {
  const runs = listFiscalPeriods(db, companyId).flatMap((period) => {
    const isOfYear = monthOf(period.startDate) === monthOf(startDate) && period.endDate >= endDate;
    const run = isOfYear ? latestRunRef(db, companyId, period.id) : undefined;
    if (!run) return [];
    const held = bookedPeriod(db, run.trialBalanceId);
    return held.startDate <= startDate && held.endDate >= endDate
      ? { id: run.id, periodId: period.id, until: held.endDate }
      : [];
  });
  return runs.toSorted((one, other) => (one.until < other.until ? -1 : 1))[0];
}

type Run = NonNullable<ReturnType<typeof runUntil>>;

/** Closing the year moves it all to 371. */
const heldOn = ({ net, borc }: MizanSatiri) => Decimal.max(net, borc);
const isOfQuarters = ({ ad }: MizanSatiri) => taxesNamedIn(ad).has('gecicivergi');

/** The accounts on which a year's books hold tax that was paid in advance. */
function prepaidLines(db: Db, companyId: string, runId: string): MizanSatiri[] {
  const accounts = [...PREPAID_TAX_ACCOUNTS, PREPAID_TAX_OF_WORKS];
  const used = (mizanSatirlari(db, companyId, accounts, { runId })?.satirlar ?? []).filter(
    (line) => !heldOn(line).isZero(),
  );
  const own = used.filter(({ kod }) => !kod.startsWith(PREPAID_OF_CLOSED_YEAR));
  return own.length ? own : used;
}

/** A quarter's tax is due in the second month after it, where the calendar doesn't know the day. */
const MONTHS_UNTIL_DUE = 2;

/**
 * What of the tax on accounts that hold both is that of the quarters. Most book it when it is declared or paid, so that it
 * stands there only once it was due; some do so on the quarter's last day, which the sum itself proves.
 */
function bookedOfQuarters(
  db: Db,
  { until }: Run,
  returns: readonly QuarterReturn[],
  heldMinor: number,
  toldMinor: number,
): number {
  const dueOn = geciciVergiTakvimi(
    db,
    returns.map(({ quarter }) => quarter),
  );
  const proven = returns
    .map((_, index) => dueOf(returns.slice(0, index + 1)))
    .find((sum) => [0, toldMinor].some((rest) => Math.abs(heldMinor - sum - rest) <= UNBOOKED_MINOR));
  const due = returns.filter(({ quarter: { number, endDate } }) => {
    const day = dueOn.get(number) ?? monthEnd(addMonths(monthOf(endDate), MONTHS_UNTIL_DUE));
    return day <= until;
  });
  return proven ?? dueOf(due);
}

/**
 * What the books hold at most of tax that others withheld: all that was prepaid beyond the tax of the quarters. Null where they
 * hold none at all, as those who book it elsewhere. `toldMinor` is what the quarters' returns have set off of it.
 */
function withheldAtMost(
  db: Db,
  companyId: string,
  run: Run,
  returns: readonly QuarterReturn[],
  toldMinor = 0,
): number | null {
  const lines = prepaidLines(db, companyId, run.id);
  if (!lines.length) return null;
  const sumOf = (own: typeof lines) => decimalToMinor(topla(own.map(heldOn)));
  const ofQuarters = lines.filter(isOfQuarters);
  const mixed = ofQuarters.length ? ofQuarters : lines.filter(({ ad }) => !isWithheldTax(ad));
  const held = sumOf(mixed);
  const booked = bookedOfQuarters(db, run, returns, held, toldMinor);
  // Whoever hasn't paid a quarter's tax yet may hold nothing there but what others withheld.
  const mayBeWithheld = !ofQuarters.length || ofQuarters.some(({ ad }) => isWithheldTax(ad));
  const rest = held >= booked ? held - booked : mayBeWithheld ? held : 0;
  return sumOf(lines) - held + rest;
}

/** A reduced rate spares tax that no account holds. */
const hasCertificates = (db: Db, companyId: string): boolean =>
  listIncentiveCertificates(db, { companyIds: [companyId] }).length > 0;

type QuarterRow = Pick<DeclarationRow, 'companyId' | 'periodLabel' | 'totalsJson'>;

function quarterOf(db: Db, { companyId, periodLabel }: QuarterRow) {
  const years = companyYears(db, companyId);
  const own = years.taxQuarterNamed(periodLabel);
  if (!own) return null;
  const { startDate } = years.fiscalYearAt(own.startDate);
  const ofYear = returnsOf(db, companyId, years.taxQuartersOf(years.fiscalYearAt(own.startDate)));
  const before = ofYear.filter(({ quarter }) => quarter.number < own.number);
  return { days: { startDate, endDate: own.endDate }, ofYear, before, highest: highestOf(before) };
}

/** Why the amounts of a quarter's return can't all be right. */
export function quarterContradiction(db: Db, row: QuarterRow): string | null {
  const { hesaplananMinor: tax, indirilecekMinor: setOff, odenecekMinor: due } = storedTotals(row);
  if (tax === undefined || setOff === undefined || due === undefined) return null;
  const left = Math.max(tax - setOff, 0);
  // Some forms name there what was withheld alone.
  const isAll = setOff + ROUNDED_MINOR >= (quarterOf(db, row)?.highest ?? 0);
  return !isAll || Math.abs(left - due) <= ROUNDED_MINOR
    ? null
    : `Beyannamenin tutarları birbirini tutmuyor: hesaplanan ${tl(tax)}, mahsup edilen ${tl(setOff)}, ödenecek ${tl(due)}; bu tutarlardan ${tl(left)} ödenecek vergi çıkar. Beyannameye bakıp yanlış yazılan tutarı düzeltin.`;
}

/** Why a quarter's return asks for too little: it sets off more than was paid in advance and withheld. */
export function quarterSetOff(db: Db, row: DeclarationRow): string | null {
  const { companyId, periodLabel } = row;
  const { hesaplananMinor: tax, odenecekMinor: due } = storedTotals(row);
  const found = tax === undefined || due === undefined ? null : quarterOf(db, row);
  if (!found || tax === undefined || due === undefined) return null;
  const { days, ofYear, before, highest } = found;
  const setOff = tax - due;
  if (!areTold(before) || setOff <= highest + UNBOOKED_MINOR || hasCertificates(db, companyId)) return null;
  const run = runUntil(db, companyId, days);
  const withheld = run ? withheldAtMost(db, companyId, run, ofYear) : null;
  const most = Math.max(highest, dueOf(before) + (withheld ?? 0));
  return withheld === null || setOff - most <= UNBOOKED_MINOR
    ? null
    : `${periodLabel} beyannamesinde ${tl(setOff)} vergi mahsup edilmiş; önceki çeyreklerin vergisiyle defterdeki kesintiler (193) en çok ${tl(most)}: en az ${tl(tax - most)} ödenir, beyannamede ${tl(due)} yazıyor. Beyannameyi denetleyip düzeltin; kesinti defterde eksikse kaydedin.`;
}

/** What a year's books name as withheld. */
function withheldByBooks(db: Db, companyId: string, { id: runId, periodId }: Run, until: string): number {
  const byVouchers = withheldByVouchers(db, guncelMizan(db, companyId, periodId), until);
  const onBalances = byVouchers ? null : atOnce(withheldOnBalances(db, companyId, { runId }));
  const balance = onBalances && 'figure' in onBalances ? onBalances.figure.value : null;
  return decimalToMinor(byVouchers ?? balance ?? ZERO);
}

/** Why an annual return asks for too much or too little: what was paid in advance is taken off (KVK md. 34). */
export function yearSetOff(db: Db, row: DeclarationRow): string | null {
  const { companyId, periodLabel, periodId } = row;
  const { hesaplananMinor: tax, odenecekMinor: due } = storedTotals(row);
  if (!tax || due === undefined) return null;
  const setOff = tax - due;
  const quarters = taxQuartersOfYear(db, companyId, Number(periodLabel), periodId);
  const returns = returnsOf(db, companyId, quarters);
  const highest = highestOf(returns);
  const year = namedFiscalYear(db, companyId, Number(periodLabel), periodId);
  const run = runUntil(db, companyId, year);
  if (due > ROUNDED_MINOR) {
    // Whoever sets off what the quarters have calculated took off their tax whole.
    const paid = setOff < highest ? atOnce(beyanEdilenGeciciVergi(db, companyId, quarters)) : null;
    const paidMinor = paid?.value ? decimalToMinor(paid.value) : setOff < highest ? 0 : dueOf(returns);
    const isSetOff = areTold(returns) && !hasCertificates(db, companyId);
    const ofReturns = isSetOff ? Math.max(highest - dueOf(returns), 0) : 0;
    const withheld = Math.max(ofReturns, run ? withheldByBooks(db, companyId, run, year.endDate) : 0);
    const most = Math.max(tax - paidMinor - withheld, 0);
    // Who hasn't paid the last quarters takes off only the others.
    const unpaid = returns.slice(1).map((_, index) => dueOf(returns.slice(index + 1)));
    const isUnpaid =
      paid?.status !== 'kesin' &&
      unpaid.some((sum) => sum > 0 && Math.abs(due - most - sum) <= ROUNDED_MINOR);
    if (due - most > ROUNDED_MINOR && !isUnpaid) {
      const parts = [
        paidMinor && `${tl(paidMinor)} geçici vergi`,
        withheld && `yıl içinde kesilen ${tl(withheld)} vergi`,
      ];
      return `Yıllık vergiden ${parts.filter(Boolean).join(' ve ')} düşülür, beyannamede ${tl(setOff)} düşülmüş: ${periodLabel} için en çok ${tl(most)} ödenir, beyannamede ${tl(due)} yazıyor (KVK md. 34). Beyannameyi denetleyip düzeltin.`;
    }
  }
  // The quarters' returns of whoever was taken over may lie elsewhere.
  if (run && setOff <= ROUNDED_MINOR && returns.every(({ filed }) => !filed)) {
    const prepaid = decimalToMinor(
      topla(prepaidLines(db, companyId, run.id).filter(isOfQuarters).map(heldOn)),
    );
    if (prepaid > UNBOOKED_MINOR)
      return `Defterde yılın ${tl(prepaid)} geçici vergisi var (193), beyannamede hiçbiri düşülmemiş görünüyor: ${tl(due)} ödenecek yazıyor (KVK md. 34). Beyannameyi denetleyip düzeltin.`;
  }
  if (!run || !returns.length || !areTold(returns) || hasCertificates(db, companyId)) return null;
  const spared = Math.round(tax * PROMPT_PAYERS_SHARE) + UNBOOKED_MINOR;
  if (setOff <= highest + spared) return null;
  const told = Math.max(highest - dueOf(returns), 0);
  const most = Math.max(highest, dueOf(returns) + (withheldAtMost(db, companyId, run, returns, told) ?? tax));
  return setOff - most <= spared
    ? null
    : `Beyannamede ${tl(setOff)} vergi mahsup edilmiş; geçici vergi beyannameleriyle defterdeki kesintiler (193, 371) en çok ${tl(most)}: en az ${tl(tax - most)} ödenir, beyannamede ${tl(due)} yazıyor (KVK md. 34). Beyannameyi denetleyip düzeltin; kesinti defterde eksikse kaydedin.`;
}
