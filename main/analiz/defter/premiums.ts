// An employee's share of the premiums stands in his gross wage: who also writes the whole payment counts it twice, and who writes
// the wage alone lacks what its employer pays.
import type { BookEngineEntry } from '#engine/analiz/books/records.ts';
import { categoryOf } from '#shared/analiz/defter/import/again/typed-entries.ts';
import type { ListedEntry } from '#shared/analiz/defter/import/book/listed-entries.ts';
import { PREMIUMS_OF_BOTH } from '#shared/analiz/defter/import/book/paid-payrolls.ts';
import { monthPaidFor } from '#shared/analiz/defter/import/days/month-told.ts';
import type { DuesOf, PremiumPaid } from '#shared/analiz/defter/import/payroll/late-premiums.ts';
import { WAGE_BESIDE_SHARES } from '#shared/analiz/defter/import/payroll/names.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { Decimal, toMoney, ZERO } from '#shared/money/decimal.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { PAYROLL_CODES } from '#shared/parametre/payroll-codes.ts';
import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { warningLimit } from '#shared/parametre/warning-limit.ts';
import { normalizeImportText } from '#shared/sheets/list-cells.ts';
import type { Days } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR, formatMonth } from '#shared/text/dates.ts';
import { formatMoney } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { NAMED } from './entry-names.ts';

/** Premiums are paid in the month after the wage's, sometimes at once or late. */
const MONTHS_BEFORE = [1, 0, 2];
const ROUNDING = 1;
/** Meals and the like bear no premiums. */
const WAGES = [/^/, /\b(?:brut|ucret|maas)/, /\bbrut\b/];

const sumOf = (entries: readonly BookEngineEntry[]): Decimal =>
  entries.reduce((sum, { amount }) => sum.plus(amount), ZERO);

/** By how much a new year raises the support per day at most. */
const MOST_RAISED = 1.5;

/** What employees and employers pay of a month's wages, the state's reliefs taken off or not. */
function premiumsOf(db: Db, month: string) {
  const { set } = legalParameterSet(db);
  const rate = (code: string) => parameterDecimal(resolveParameter(set, code, monthEnd(month))) ?? ZERO;
  const employee = rate(PAYROLL_CODES.sgkEmployeeRate).plus(rate(PAYROLL_CODES.unemploymentEmployeeRate));
  const employer = rate(PAYROLL_CODES.sgkEmployerRate).plus(rate(PAYROLL_CODES.unemploymentEmployerRate));
  const general = rate(PAYROLL_CODES.treasuryGeneral);
  const reliefs = [ZERO, general, rate(PAYROLL_CODES.treasuryManufacturing)];
  const daily = warningLimit(set, 'ASGARI_UCRET_DESTEGI_GUNLUK', monthEnd(month));
  const support = rate(PAYROLL_CODES.fullMonthDays).times(daily?.value ?? ZERO);
  return {
    employee,
    employer,
    general,
    reliefs,
    support,
    leastWage: rate(PAYROLL_CODES.minimumWage),
    /** While the year's own support isn't known, those of the wages that they are for may be about as much. */
    isWhole: (paid: Decimal, wages: readonly BookEngineEntry[], isNearest: boolean) =>
      reliefs.some((relief) => {
        const gross = sumOf(wages);
        const relieved = gross.times(employee.plus(employer).minus(relief)).minus(paid);
        const supported = support.times(wages.length);
        return (
          [ZERO, supported].some((one) => relieved.minus(one).abs().lte(ROUNDING)) ||
          // An employee's share is far more.
          (isNearest &&
            daily?.remark &&
            relieved.gt(0) &&
            relieved.lte(Decimal.min(supported.times(MOST_RAISED), gross.times(employee).div(2))))
        );
      }),
  };
}

const WHOLE_COST = /\bbrut\b.*\bisveren\b/;

/** What the premiums of both sides may come to for a month's payroll, in kuruş: the state's reliefs may be taken off them, or off both. */
export const premiumsDue =
  (db: Db): DuesOf =>
  (month, payroll) => {
    if (!payroll.length) return [];
    const { employee, employer, reliefs, support } = premiumsOf(db, month);
    const sumIn = (isFit: (text: string, entry: ListedEntry) => boolean) =>
      payroll.reduce(
        (sum, entry) =>
          isFit(normalizeImportText(entry.description), entry) ? sum.plus(entry.amountMinor) : sum,
        ZERO,
      );
    const isShare = (text: string, entry: ListedEntry) =>
      !/\bbrut\b/.test(text) && (categoryOf(entry) === 'sgk' || /\bisveren\b/.test(text));
    const whole = sumIn((text) => WHOLE_COST.test(text));
    const shares = sumIn(isShare);
    const gross = sumIn((text, entry) => !WHOLE_COST.test(text) && !isShare(text, entry));
    const dues = reliefs.flatMap((ofCost) =>
      reliefs.flatMap((ofPayment) => {
        const insured = whole.div(employer.minus(ofCost).plus(1));
        const ofBoth = employee.plus(employer).minus(ofPayment);
        return insured
          .times(ofBoth)
          .plus(shares.isZero() ? gross.times(ofBoth) : gross.times(employee).plus(shares));
      }),
    );
    const supported = Array.from({ length: payroll.length + 1 }, (_, workers) =>
      support.times(workers * 100),
    );
    return [...dues.flatMap((due) => supported.map((less) => due.minus(less))), shares]
      .filter((due) => due.gt(0))
      .map((due) => due.round().toNumber());
  };

export function premiumsTwiceNote(
  db: Db,
  entries: readonly BookEngineEntry[],
  { startDate, endDate }: Days,
  yearBefore: () => readonly BookEngineEntry[],
): string[] {
  const ofCategory = (some: readonly BookEngineEntry[], category: BookEngineEntry['expenseCategory']) =>
    some.filter(({ expenseCategory, amount }) => expenseCategory === category && amount.gt(0));
  const paid = ofCategory(entries, 'sgk').filter(({ date }) => date >= startDate && date <= endDate);
  if (!paid.length) return [];
  const wages = Map.groupBy(ofCategory([...yearBefore(), ...entries], 'personel'), ({ date }) =>
    monthOf(date),
  );
  /** January pays for December's wages, of which many are the least: no book may have these. */
  const isOfLeastBefore = (entry: BookEngineEntry, own: readonly BookEngineEntry[]) => {
    const before = premiumsOf(db, addMonths(monthOf(entry.date), -1));
    return before.isWhole(
      entry.amount,
      own.map((wage) => ({ ...wage, amount: before.leastWage })),
      false,
    );
  };
  const twice = paid.flatMap((entry) => {
    const named = monthPaidFor({ ...entry, entryDate: entry.date });
    let isNearest = true;
    for (const months of MONTHS_BEFORE) {
      const month = addMonths(monthOf(entry.date), -months);
      // Premiums are paid after their wages.
      const own = (wages.get(month) ?? []).filter(
        ({ date }) => (!named || named === month) && date <= entry.date,
      );
      const { employee, isWhole } = premiumsOf(db, month);
      const found = WAGES.map((wage) =>
        own.filter(({ description }) => wage.test(normalizeImportText(description))),
      ).find(
        (some) => some.length > 0 && isWhole(entry.amount, some, isNearest && !isOfLeastBefore(entry, some)),
      );
      isNearest &&= !own.length;
      if (found) return { ...entry, share: toMoney(sumOf(found).times(employee)) };
    }
    return [];
  });
  if (!twice.length) return [];
  const names = twice
    .slice(0, NAMED)
    .map(
      ({ date, description, amount, share }) =>
        `${formatDateTR(date)} · ${description} (${formatMoney(amount)}, işveren payı ${formatMoney(amount.minus(share))})`,
    );
  return [
    `Brüt ücretle birlikte SGK priminin tamamı gider yazılmış: ${names.join(', ')}${twice.length > NAMED ? ` ve ${twice.length - NAMED} kayıt daha` : ''}. İşçi payı brüt ücretin içindedir; ${formatMoney(twice.reduce((sum, { share }) => sum.plus(share), ZERO))} iki kez düşülüyor: kaydı iptal edip yalnız işveren payıyla yeniden ekleyin.`,
  ];
}

interface ToldCost extends Pick<BookEngineEntry, 'date' | 'kind' | 'description' | 'amount'> {
  expenseCategory: string | null;
}

const GROSS_ALONE = /\bbrut (?:ucret|maas|kazanc|hakedis)(?!.*\b(?:isveren|maliyet|tazminat))/;
const WITH_SHARES = new RegExp(`^(?:.* )?${normalizeImportText(WAGE_BESIDE_SHARES)}$`);
const OWNERS = /\bbag ?kur|\bisci\b(?!.*\bisveren)/;
/** The state may pay a good part of an employer's premiums. */
const LEAST_TOLD = 0.6;

/** What an employer pays of a month's gross wages: as the payment of its premiums tells, else with the general relief (5510 md. 81). */
function shareOf(db: Db, month: string, gross: Decimal, premiums: readonly PremiumPaid[]): Decimal {
  const { employee, employer, general } = premiumsOf(db, month);
  const paid = premiums
    .filter((one) => (one.month ?? addMonths(monthOf(one.paidOn), -1)) === month)
    .map(({ paidMinor }) => minorToDecimal(paidMinor))
    .find(
      (sum) => sum.gte(gross.times(PREMIUMS_OF_BOTH.least)) && sum.lte(gross.times(PREMIUMS_OF_BOTH.most)),
    );
  return toMoney(paid ? paid.minus(gross.times(employee)) : gross.times(employer.minus(general)));
}

/** What employers pay of gross wages whose month has no such cost, nor the next one, in which it may be paid (5510 md. 81). */
export function sharesUntoldNote(
  db: Db,
  entries: readonly ToldCost[],
  beside: () => readonly ToldCost[],
  /** Payments that their user has left out. */
  premiums: () => readonly PremiumPaid[],
): string[] {
  // A wage that an owner pays his wife is no cost, but the premiums for it are.
  const wages = entries.filter(
    ({ kind, description }) =>
      ['gider', 'kkeg'].includes(kind) && GROSS_ALONE.test(normalizeImportText(description)),
  );
  if (!wages.length) return [];
  const told = beside();
  const sumIn = (some: readonly ToldCost[], month: string, isFit: (text: string, one: ToldCost) => boolean) =>
    some.reduce((sum, one) => {
      const isOfMonth = (one.kind === 'gider' || wages.includes(one)) && monthOf(one.date) === month;
      return isOfMonth && isFit(normalizeImportText(one.description), one) ? sum.plus(one.amount) : sum;
    }, ZERO);
  const isShare = (text: string, { expenseCategory }: ToldCost) =>
    !/\bbrut\b/.test(text) && !OWNERS.test(text) && (expenseCategory === 'sgk' || /\bisveren\b/.test(text));
  const missing = [...new Set(wages.map(({ date }) => monthOf(date)))].toSorted().flatMap((month) => {
    const gross = sumIn(wages, month, () => true);
    if (gross.lte(0)) return [];
    const { employer } = premiumsOf(db, month);
    const insured = gross.plus(sumIn(told, month, (text) => WITH_SHARES.test(text)));
    const paid = Decimal.max(...[month, addMonths(month, 1)].map((one) => sumIn(told, one, isShare)));
    return paid.lt(insured.times(employer).times(LEAST_TOLD))
      ? [{ month, share: shareOf(db, month, gross, premiums()) }]
      : [];
  });
  if (!missing.length) return [];
  const months = missing.map(({ month, share }) => `${formatMonth(month)} yaklaşık ${formatMoney(share)}`);
  return [
    `Brüt ücretlerin işveren payı (SGK ve işsizlik) gider yazılmamış: ${months.join(', ')}. Toplam maliyeti olan bordroyu seçin ya da payı Kayıtlar sekmesinde “SGK işveren payı” adıyla gider olarak ekleyin.`,
  ];
}
