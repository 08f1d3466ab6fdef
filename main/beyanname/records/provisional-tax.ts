import { hasFourthPeriod } from '#shared/beyanname/estimates/parameters.ts';
import { type DeclarationTotals, storedTotals } from '#shared/beyanname/records/totals.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { combineDiff, combineSum } from '#shared/money/combine.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, figure, lackingText, missing, partial } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import type { TaxQuarter } from '#shared/sirket/periods/fiscal-year.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import type { Db } from '../../db/connection.ts';
import { type DeclarationRow, listDeclarations } from '../../db/stores/beyanname/declarations.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import { companyYears, taxQuartersOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { geciciVergiSatirlari, geciciVergiTakvimi } from '../../vergi/girdiler/saved.ts';
import { knownTo } from './carried-vat.ts';
import { unpaidByBooks } from './owed-provisional-tax.ts';
import { quarterLeftBehind } from './quarter-profit.ts';

/** Returns round their kuruş. */
const ROUNDED_MINOR = 100;

export interface QuarterReturn {
  quarter: TaxQuarter;
  filed: DeclarationRow | undefined;
  totals: DeclarationTotals;
}

/**
 * With what a return leaves empty because there was none: a loss has no tax, and each return counts from the year's first
 * day, so that one with no more tax than an earlier one, or than it sets off, has nothing to pay.
 */
function withNothing(totals: DeclarationTotals, before: readonly DeclarationTotals[]): DeclarationTotals {
  const { matrahMinor, ticariKarMinor, hesaplananMinor, indirilecekMinor = 0, odenecekMinor } = totals;
  const isLoss = matrahMinor === undefined ? (ticariKarMinor ?? 0) < 0 : matrahMinor === 0;
  const calculated = hesaplananMinor ?? (isLoss && !odenecekMinor ? 0 : undefined);
  if (calculated === undefined) return totals;
  const takenOff = Math.max(indirilecekMinor, ...before.map((earlier) => earlier.hesaplananMinor ?? 0));
  const due = odenecekMinor ?? (calculated <= takenOff ? 0 : undefined);
  return { ...totals, hesaplananMinor: calculated, ...(due !== undefined && { odenecekMinor: due }) };
}

/** Each quarter of a fiscal year that has a return, also after a loss, with the one that was filed. */
export function returnsOf(db: Db, companyId: string, ofYear: readonly TaxQuarter[]): QuarterReturn[] {
  const { taxQuarterNamed, beganOn, endedOn } = companyYears(db, companyId);
  const filed = new Map(
    listDeclarations(db, { companyId, kinds: ['gecici'], statuses: ['verildi'] }).map((row) => [
      row.periodLabel,
      row,
    ]),
  );
  const [first, last] = [ofYear[0], ofYear.at(-1)];
  const year = first && last && { startDate: first.startDate, endDate: last.endDate };
  const { set } = legalParameterSet(db);
  const before: DeclarationTotals[] = [];
  return ofYear
    .filter(({ label, startDate }) => taxQuarterNamed(label)?.startDate === startDate)
    .map((quarter) => {
      const own = filed.get(quarter.label);
      const totals = own ? withNothing(storedTotals(own), before) : {};
      before.push(totals);
      return { quarter, filed: own, totals };
    })
    .filter(
      ({ quarter, filed: own }) =>
        own ||
        (quarter.endDate >= (beganOn ?? quarter.endDate) &&
          quarter.startDate <= (endedOn ?? quarter.startDate) &&
          (quarter !== last || (year && hasFourthPeriod(set, lawDayWithin(year, quarter.endDate))))),
    );
}

/** One total of a quarter's return. */
function amountOf({ quarter: { label }, filed, totals }: QuarterReturn, key: string, name: string): Figure {
  const minor = totals[key];
  if (!filed || minor === undefined)
    return missing('', [], [`${label} geçici vergi beyannamesinde ${name} vergi`], 'para');
  const amount = fromMinor(minor);
  const source = src('kayit', filed.id, `Geçici vergi beyannamesi ${label}`, {
    amount,
    table: 'declarations',
  });
  return figure(amount, [source], { unit: 'para' });
}

/** What the records show as paid of each quarter's return, with its stamp duty; none where they say nothing. */
function paidByQuarter(db: Db, companyId: string, ofYear: readonly TaxQuarter[]) {
  const rows = geciciVergiSatirlari(db, ofYear);
  const { stateOf } = taxRecords(db, rows, [companyId]);
  return new Map(
    rows.flatMap((row) => {
      const { isPaymentTold, toPayMinor, unpaidMinor } = stateOf(companyId, row);
      const isKnown = isPaymentTold && toPayMinor !== null && unpaidMinor !== null;
      return isKnown ? [[row.donem, fromMinor(toPayMinor - unpaidMinor)] as const] : [];
    }),
  );
}

interface AskedQuarter {
  number: number;
  declared: Decimal;
  /** What of it no record tells as paid. */
  open: Decimal;
  isTold: boolean;
}

/** Which quarters an unpaid sum is made of: just theirs, else the latest ones, since earlier debts are paid first. */
function unpaidAmong(quarters: readonly AskedQuarter[], sum: Decimal): ReadonlyMap<number, Decimal> {
  const latestFirst = quarters.toReversed();
  const sets: AskedQuarter[][] = [[]];
  for (const one of latestFirst) sets.push(...sets.map((set) => [...set, one]));
  const isSum = (set: readonly AskedQuarter[], amountOf: (one: AskedQuarter) => Decimal) =>
    set.length > 0 && topla(set.map(amountOf)).minus(sum).abs().lte(1);
  const untold = latestFirst.filter(({ isTold }) => !isTold);
  const exact = sets.find((set) => set.every(({ isTold }) => !isTold) && isSum(set, ({ open }) => open));
  // Books may lack a payment of which another record tells.
  const isPaidElsewhere =
    !exact && sets.some((set) => set.every(({ isTold }) => isTold) && isSum(set, ({ declared }) => declared));
  let left = isPaidElsewhere ? ZERO : sum;
  return new Map(
    (exact ?? untold).map(({ number, open }) => {
      const unpaid = Decimal.min(left, open);
      left = left.minus(unpaid);
      return [number, unpaid];
    }),
  );
}

/** A quarter's own tax sets off what earlier ones asked for, paid or not. */
function isWholeYear(db: Db, companyId: string, ofYear: readonly TaxQuarter[]): boolean {
  const { taxQuartersOf, fiscalYearAt } = companyYears(db, companyId);
  const [first] = ofYear;
  return first !== undefined && taxQuartersOf(fiscalYearAt(first.startDate)).length <= ofYear.length;
}

interface ByBooks {
  /** What is left to pay of each quarter of whose payment no other record tells. */
  unpaidOf: ReadonlyMap<number, Decimal>;
  /** The quarters whose payment the books would hold. */
  told: ReadonlySet<number>;
  until: string;
}

/** What the books of a whole fiscal year tell of the payment of its quarters. */
function* paidByBooks(
  db: Db,
  companyId: string,
  ofYear: readonly TaxQuarter[],
  returns: readonly QuarterReturn[],
  paidIn: ReadonlyMap<number, Decimal>,
): Steps<ByBooks | null> {
  const dueOn = geciciVergiTakvimi(db, ofYear);
  const taxes = returns.flatMap((one) => {
    const { value: declared } = amountOf(one, 'odenecekMinor', 'ödenecek');
    const { number, endDate } = one.quarter;
    if (!declared?.gt(0)) return [];
    const paid = paidIn.get(number);
    const open = Decimal.max(declared.minus(paid ?? ZERO), ZERO);
    return { number, declared, open, isTold: paid !== undefined, due: dueOn.get(number) ?? endDate };
  });
  const calculated = Math.max(0, ...returns.map(({ totals }) => totals.hesaplananMinor ?? 0));
  const isWhole = returns.every(({ totals }) => totals.odenecekMinor !== undefined);
  const withheld = fromMinor(calculated).minus(topla(taxes.map(({ declared }) => declared)));
  const books = yield* unpaidByBooks(db, companyId, ofYear, {
    dueUntil: (day) => topla(taxes.flatMap(({ declared, due }) => (due <= day ? declared : []))),
    withheld: isWhole ? Decimal.max(withheld, ZERO) : ZERO,
  });
  if (!books) return null;
  const asked = taxes.filter(({ due }) => due <= books.until);
  const known = topla(asked.flatMap(({ isTold, open }) => (isTold ? open : [])));
  return {
    unpaidOf: unpaidAmong(asked, Decimal.max(books.unpaid.minus(known), ZERO)),
    told: new Set(asked.map(({ number }) => number)),
    until: books.until,
  };
}

/**
 * What of the provisional tax in the returns of a fiscal year's quarters has been paid: the annual tax takes off no more
 * (KVK md. 34/4, GVK mükerrer md. 120). What neither the cash plan and the office nor the books tell of counts as paid, as
 * an estimate that says so.
 */
export function* beyanEdilenGeciciVergi(
  db: Db,
  companyId: string,
  ofYear: readonly TaxQuarter[],
): Steps<Figure | null> {
  const paidIn = paidByQuarter(db, companyId, ofYear);
  const returns = returnsOf(db, companyId, ofYear);
  const isWhole = isWholeYear(db, companyId, ofYear);
  const books = isWhole ? yield* paidByBooks(db, companyId, ofYear, returns, paidIn) : null;
  const unproven: string[] = [];
  const parts = returns.map((one) => {
    const { number, label } = one.quarter;
    const declared = amountOf(one, 'odenecekMinor', 'ödenecek');
    const recorded = paidIn.get(number);
    if (!declared.value) {
      if (!recorded) return declared;
      const lacking = `${label} geçici vergi beyannamesi (ofis kaydına göre ödenen tutar alındı)`;
      return partial(recorded, [], [lacking], 'para');
    }
    const inBooks = books?.unpaidOf.get(number) ?? ZERO;
    const paid = recorded ?? declared.value.minus(inBooks);
    if (paid.lt(declared.value)) {
      const open = formatTRY(declared.value.minus(paid));
      const where = recorded || !books ? 'ödenmemiş' : `${formatDateTR(books.until)} günü defterde ödenmemiş`;
      return partial(
        paid,
        declared.sources,
        [`${label} geçici vergisinin ${where} görünen ${open} tutarı`],
        'para',
      );
    }
    if (!isWhole || declared.value.isZero() || recorded || books?.told.has(number)) return declared;
    unproven.push(label);
    return estimated(declared.value, declared.sources, '', 'para');
  });
  if (!parts.some(({ value }) => value)) return null;
  const sum = combineSum(parts, 'para');
  if (!unproven.length) return sum;
  const note = `${unproven.join(', ')} geçici vergisinin ödendiğini gösteren kayıt yok; ödenmediyse yıllık vergiden düşülmez, bu tutardan çıkarın.`;
  return { ...sum, note: [sum.note, note].filter(Boolean).join(' ') };
}

const knownTakenOff = knownUntilWritten<string | null>();

/** Why a corporate tax return asks for too little: it took off provisional tax that nobody has paid (KVK md. 34/4). */
export function unpaidTaxTakenOff(db: Db, row: DeclarationRow): string | null {
  const known = knownTakenOff(db);
  const found = known.get(row.id);
  if (found !== undefined) return found;
  const { companyId, periodLabel, periodId } = row;
  const ofYear = taxQuartersOfYear(db, companyId, Number(periodLabel), periodId);
  const returns = returnsOf(db, companyId, ofYear);
  const { hesaplananMinor, odenecekMinor } = storedTotals(row);
  const isWhole = returns.length > 0 && returns.every(({ totals }) => totals.odenecekMinor !== undefined);
  const declaredMinor = returns.reduce((sum, { totals }) => sum + (totals.odenecekMinor ?? 0), 0);
  const calculatedMinor = Math.max(0, ...returns.map(({ totals }) => totals.hesaplananMinor ?? 0));
  // With what others withheld, as far as the quarters' returns set it off.
  const allMinor = Math.max(declaredMinor, calculatedMinor);
  const tookAll =
    isWhole &&
    hesaplananMinor !== undefined &&
    odenecekMinor !== undefined &&
    hesaplananMinor - odenecekMinor >= allMinor - ROUNDED_MINOR;
  const paid = tookAll ? atOnce(beyanEdilenGeciciVergi(db, companyId, ofYear)) : null;
  const unpaid = paid?.missing?.length && paid.value ? fromMinor(declaredMinor).minus(paid.value) : ZERO;
  const told = unpaid.gt(0)
    ? `Beyanname, ödenmemiş görünen ${formatTRY(unpaid)} geçici vergiyi de mahsup etmiş: ${paid?.missing?.join(', ')}. Ödenmeyen geçici vergi yıllık vergiden düşülmez (KVK md. 34/4). Ödendiyse ödemesini kaydedin, ödenmediyse beyannameyi düzeltin.`
    : null;
  known.set(row.id, told);
  return told;
}

/**
 * What the books of a fiscal year may hold of its returns' tax. The last quarter's is filed after the year: some book it
 * on the year's last day, others when it is filed.
 */
export function bookedGeciciVergi(db: Db, companyId: string, ofYear: readonly TaxQuarter[]) {
  const paidIn = paidByQuarter(db, companyId, ofYear);
  const taxOf = (one: QuarterReturn) =>
    amountOf(one, 'odenecekMinor', 'ödenecek').value ?? paidIn.get(one.quarter.number) ?? ZERO;
  const returns = returnsOf(db, companyId, ofYear);
  const isLast = ({ quarter }: QuarterReturn) => quarter === ofYear.at(-1);
  return {
    inYear: topla(returns.filter((one) => !isLast(one)).map(taxOf)),
    afterYear: topla(returns.filter(isLast).map(taxOf)),
    /** Every quarter but the last has a return here: what the books hold beside those was never declared. */
    isWhole: returns.length > 0 && returns.every((one) => isLast(one) || one.filed),
    /** The last quarter has a return of its own, of which nothing is known. */
    lacksLast: returns.some((one) => isLast(one) && !one.filed && !paidIn.has(one.quarter.number)),
  };
}

const CHANGES_SET_OFF = 'Beyanname düzeltilirse mahsup edilecek bu vergi de değişir.';

/**
 * What the returns before a quarter have calculated, for the next one to set off. Each of them counts from the year's
 * first day, so that the highest holds all others.
 */
export function oncekiGeciciVergi(db: Db, companyId: string, ofYear: readonly TaxQuarter[]) {
  const returns = returnsOf(db, companyId, ofYear);
  const amountsBefore = (first: number, key: string, name: string) =>
    returns.filter(({ quarter }) => quarter.number < first).map((one) => amountOf(one, key, name));
  const hesaplanan = (first: number): Figure | null => {
    const parts = amountsBefore(first, 'hesaplananMinor', 'hesaplanan');
    const highest = parts.reduce<Figure | null>(
      (most, part) => (part.value?.greaterThan(most?.value ?? -1) ? part : most),
      null,
    );
    // What has something to pay calculated more than any before it: those may lack.
    const whole = returns.findLastIndex(
      ({ quarter, totals }) =>
        quarter.number < first && totals.hesaplananMinor !== undefined && (totals.odenecekMinor ?? 0) > 0,
    );
    const lacking = parts.slice(whole + 1).flatMap((part) => part.missing ?? []);
    if (!highest?.value) return highest;
    if (!lacking.length) {
      const doubts = returns.flatMap(({ quarter, filed }) =>
        filed && quarter.number < first ? (quarterLeftBehind(db, filed)?.text ?? []) : [],
      );
      return doubts.length
        ? estimated(highest.value, highest.sources, [...doubts, CHANGES_SET_OFF].join(' '), 'para')
        : highest;
    }
    const note = `Önceki dönemlerin en yükseği alınır, tutarları toplanmaz: ${lackingText(lacking)}`;
    return partial(highest.value, highest.sources, lacking, 'para', note);
  };
  return {
    sonVerilen: Math.max(0, ...returns.map(({ quarter, filed }) => (filed ? quarter.number : 0))),
    hesaplanan,
    /** What was calculated and not to be paid had been withheld. */
    mahsupEdilenKesinti(first: number): Figure | null {
      // A return that set off what an earlier one no longer calculates has withheld nothing of the difference.
      if (
        returns.some(
          ({ quarter, filed }) => quarter.number < first && filed && earlierQuarterCorrected(db, filed),
        )
      )
        return null;
      const [all, due] = [hesaplanan(first), amountsBefore(first, 'odenecekMinor', 'ödenecek')];
      if (!all?.value || all.missing?.length || due.some(({ value }) => !value)) return null;
      const withheld = combineDiff(all, combineSum(due, 'para'), 'para');
      return withheld.value?.isNegative() ? null : withheld;
    },
  };
}

/** Why a quarter's return asks for too much: what the ones before it calculated is set off (GVK mük. md. 120). */
export function earlierQuarterForgotten(db: Db, { companyId, periodLabel }: DeclarationRow): string | null {
  const years = companyYears(db, companyId);
  const own = years.taxQuarterNamed(periodLabel);
  if (!own) return null;
  const returns = returnsOf(db, companyId, years.taxQuartersOf(years.fiscalYearAt(own.startDate)));
  const { hesaplananMinor, odenecekMinor } =
    returns.find(({ quarter }) => quarter.number === own.number)?.totals ?? {};
  const before = Math.max(
    0,
    ...returns.flatMap(({ quarter, totals }) =>
      quarter.number < own.number ? (totals.hesaplananMinor ?? 0) : [],
    ),
  );
  if (hesaplananMinor === undefined || !odenecekMinor || !before) return null;
  const most = Math.max(0, hesaplananMinor - before);
  return odenecekMinor - most <= ROUNDED_MINOR
    ? null
    : `Önceki çeyreklerin hesaplanan ${formatTRY(fromMinor(before))} geçici vergisi düşülmemiş görünüyor: ${periodLabel} için en çok ${formatTRY(fromMinor(most))} ödenir, beyannamede ${formatTRY(fromMinor(odenecekMinor))} yazıyor. Beyannameyi denetleyip düzeltin.`;
}

/** Why a quarter's return has to be corrected, too: one before it calculates another tax than it set off. */
export function earlierQuarterCorrected(db: Db, row: DeclarationRow): string | null {
  const { companyId, periodLabel } = row;
  const years = companyYears(db, companyId);
  const own = years.taxQuarterNamed(periodLabel);
  if (!own) return null;
  const before = returnsOf(db, companyId, years.taxQuartersOf(years.fiscalYearAt(own.startDate)))
    .filter(({ quarter }) => quarter.number < own.number)
    .flatMap(({ filed }) => filed ?? []);
  const known = before.map((filed) => knownTo(db, row, filed));
  // Where one was noted later, nobody knows whether its tax was set off.
  if (!known.every((filed) => filed !== undefined)) return null;
  const [was, now] = [known, before].map((returns) =>
    Math.max(0, ...returns.map((filed) => storedTotals(filed).hesaplananMinor ?? 0)),
  );
  if (was === undefined || now === undefined || was === now) return null;
  const { hesaplananMinor } = storedTotals(row);
  const isCovered = hesaplananMinor !== undefined && hesaplananMinor <= Math.min(was, now);
  if (isCovered) return null;
  return `Önceki çeyreklerin hesaplanan geçici vergisi sonradan düzeltildi: ${formatTRY(fromMinor(was))} yerine ${formatTRY(fromMinor(now))}. ${periodLabel} beyannamesi eski tutarı mahsup etmiş olabilir; onu da düzeltip kaydedin.`;
}
