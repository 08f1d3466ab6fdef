/*
 * Weighs what a company owes others of its group, as the intercompany records have it, against a
 * limit that the thin-capitalisation view has already worked out. `buildGroupDebtView` takes the
 * day of the fiscal year with the highest debt, with each record valued in lira and trade credit
 * taken out, and sets it beside the related debt of the trial balance. Records and accounts may
 * hold the same loan, so the result is a lower and an upper bound, and the verdict depends on
 * which of them passes the limit. Missing and doubtful values travel along as `Figure`s and mark
 * the totals.
 */
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { creditNetOf, hasTurnovers, isUnder, sumOf } from '#shared/analiz/tablolar/lines/sums.ts';
import type { UyumRun } from '#shared/contracts/uyum/run.ts';
import type { GroupDebtView, ThinCapView, ViewReference } from '#shared/contracts/uyum/tests.ts';
import { besideNewer, hasOldRate, OLD_RATE, SEVERAL_BALANCES } from '#shared/kapanis/grup/intercompany.ts';
import { D, Decimal, ZERO } from '#shared/money/decimal.ts';
import { estimated, type Figure, missing, partial } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { sameParty } from '#shared/text/party-key.ts';
import { AFFILIATE_DEBTS, PARTNER_ACCOUNTS } from '#shared/vergi/adat/year.ts';
import { equityWithoutProfit } from '#shared/vergi/uyum/equity-basis.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import {
  groupDebtDays,
  type IntercompanyEntryRow,
  listGroupDebts,
} from '../../db/stores/kapanis/intercompany-entries.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { money } from './balance-sections.ts';

const DOUBLE_COUNT_NOTE =
  'Grup borcu, mizandaki ilişkili borcun içinde de yer alıyor olabilir. Alt sınır iki tutarın büyüğüdür; üst sınıra ortak (331, 431), iştirak ve bağlı ortaklık hesaplarında (332, 333, 432, 433) ve alacaklı şirketin adını taşıyan ilişkili hesaplarda görünmeyen grup borcu eklenir.';

const OPENING_UNKNOWN = {
  status: 'HESAPLANAMADI',
  text: 'Dönem başı özkaynak bilinmiyor; dönem sonu özkaynaktan bu dönemin kârı çıkarılınca grup borçları sınırı aşıyor. Önceki yıl sonunun mizanını yükleyip analiz edin.',
} as const;

function unavailable(asOf: string, reason: string, parameter: ViewReference | null): GroupDebtView {
  const none = toFigureDto(missing(reason, [], [], 'para'));
  return {
    available: false,
    reason,
    asOf,
    parameter,
    text: reason,
    note: DOUBLE_COUNT_NOTE,
    entries: [],
    foreignCurrencyCount: 0,
    equity: none,
    partnerDebt: none,
    groupDebt: none,
    limit: none,
    lowerBound: none,
    upperBound: none,
    excessLower: none,
    excessUpper: none,
    status: 'HESAPLANAMADI',
  };
}

/**
 * A record in lira counts with its own amount, any other with the book value entered for it.
 * Without one the figure is missing, and `sumOfDebts` then adds zero, so a total has to be checked
 * for gaps before it is called complete.
 */
function liraOf(
  entry: IntercompanyEntryRow,
  asOf: string,
  doubled: ReadonlySet<IntercompanyEntryRow>,
): Figure {
  const minor = entry.currency === 'TRY' ? entry.amountMinor : entry.bookValueMinor;
  if (minor === null) return missing('Kaydın TL defter değeri girilmedi.', [], ['defter değeri'], 'para');
  const amount = minorToDecimal(minor);
  // A figure carries one note, and an old rate goes before several balances. Either makes the
  // amount an estimate without changing its value.
  const doubt = (hasOldRate(entry, [asOf]) && OLD_RATE) || (doubled.has(entry) && SEVERAL_BALANCES);
  return doubt ? estimated(amount, [], doubt, 'para') : money(amount);
}

type GroupDebt = IntercompanyEntryRow & { counted: Figure };
const sumOfDebts = (of: readonly GroupDebt[]) => sumOf(of, ({ counted }) => counted.value ?? ZERO);

const SUPPLIERS = ['32', '42'];
const OTHER_DEBTS = ['30', '33', '40', '43'];

/** What accounts can have owed on any day of the year: what they began it with and what was added. */
const everOwed = (lines: readonly ParsedMizanLine[]): Decimal =>
  sumOf(lines, (line) => creditNetOf(line).plus(line.debitTotal ?? ZERO));

/**
 * Goods and services bought on credit are no loan. Of what a creditor has in the group's records, the part that the
 * books have on a supplier's account of its name, unless a user marked that account as a related party's loan.
 */
function tradePart(db: Db, lines: readonly ParsedMizanLine[], { components }: ThinCapView) {
  const areTurnoversKnown = hasTurnovers(lines);
  const isMarked = (code: string) => components.some((component) => component.code === code);
  return (rows: readonly GroupDebt[]): Decimal =>
    sumOf([...Map.groupBy(rows, ({ creditorCompanyId }) => creditorCompanyId)], ([creditorId, of]) => {
      const name = getCompany(db, creditorId)?.name;
      // Without a known name no line matches, `trade` stays empty and the creditor's whole debt
      // counts as a loan.
      const own = lines.filter(({ accountName }) => name && sameParty(accountName, name));
      const trade = own.filter(
        ({ accountCode }) => isUnder(accountCode, SUPPLIERS) && !isMarked(accountCode),
      );
      const loans = own.filter(
        ({ accountCode }) => isUnder(accountCode, OTHER_DEBTS) || isMarked(accountCode),
      );
      if (!trade.length) return ZERO;
      const owed = sumOfDebts(of);
      // Both are ceilings: a supplier account with 40 left after 30 of debits can have had 70 owed
      // on it.
      const [bought, lent] = [everOwed(trade), everOwed(loans)];
      // A loan stays recorded as it began, or is asked for on a day before a part of it was repaid.
      const asRecorded = sumOfDebts(
        of.filter(({ counted: { value } }) => value?.greaterThan(bought) && value.lessThanOrEqualTo(lent)),
      );
      // The loan is at least what stands on the loan accounts now. Records too big for the
      // supplier account but within `lent` can raise it, though not above `lent`.
      const loaned = Decimal.max(sumOf(loans, creditNetOf), Decimal.min(asRecorded, lent));
      const besideLoans = Decimal.max(owed.minus(loaned), ZERO);
      const standing = Decimal.min(besideLoans, Decimal.max(sumOf(trade, creditNetOf), ZERO));
      // Without turnovers the two ceilings can't be trusted to include what was repaid. Balances
      // decide if there is a loan account; if there is none, the whole debt is taken as trade.
      if (!areTurnoversKnown) return loans.length ? standing : owed;
      // Take one record of 100, a supplier account with 40 left of 70 and a loan account with 50
      // left of 50. `standing` is min(100 − 50, 40) = 40, but loans explain at most 50 of the
      // record, so trade is 50, within the 70 bought.
      return Decimal.min(Decimal.max(standing, owed.minus(lent)), bought);
    });
}

/** The limit holds for every day of the fiscal year (KVK md. 12/1): the debts of the one on which they were the highest. */
function highestDebts(
  db: Db,
  companyId: string,
  lastDay: string,
  tradeOf: (rows: readonly GroupDebt[]) => Decimal,
) {
  const { startDate } = companyYears(db, companyId).fiscalYearAt(lastDay);
  // The last day comes first because `reduce` keeps the earlier element on a tie, so the period's
  // end is shown unless another day was higher. It also keeps the list from being empty, on which
  // `reduce` without a start value throws.
  const days = [lastDay, ...groupDebtDays(db, companyId, startDate, lastDay), startDate];
  return [...new Set(days)]
    .map((asOf) => {
      const owed = listGroupDebts(db, companyId, asOf);
      const doubled = besideNewer(owed);
      const rows = owed.map((row) => ({ ...row, counted: liraOf(row, asOf, doubled) }));
      // The split is made anew for each day, since days compete by debt without trade: one with
      // more supplier credit but fewer loans doesn't win.
      const trade = tradeOf(rows);
      return { asOf, rows, trade, debt: sumOfDebts(rows).minus(trade) };
    })
    .reduce((most, other) => (other.debt.gt(most.debt) ? other : most));
}

/**
 * Takes the amounts above the limit, not the bounds. The lower one is asked first: it holds even
 * if records and accounts are the same debt, while the upper one depends on their being separate.
 */
function verdictOf(
  lower: Decimal,
  upper: Decimal,
  complete: boolean,
): Pick<GroupDebtView, 'status' | 'text'> {
  if (!lower.isZero())
    return {
      status: 'RISKLI',
      text: `Grup borçlarıyla örtülü sermaye sınırı en az ${formatTRY(lower)} aşılıyor.`,
    };
  if (!upper.isZero())
    return {
      status: 'DIKKAT',
      text: `Grup borcu mizandaki ilişkili borçtan ayrıysa sınır ${formatTRY(upper)} aşılıyor.`,
    };
  return complete
    ? { status: 'UYGUN', text: 'Grup borçları eklendiğinde de örtülü sermaye sınırı aşılmıyor.' }
    : {
        status: 'HESAPLANAMADI',
        text: 'Bilinen tutarlar sınırın altında; yabancı para kayıtların TL defter değerini girin.',
      };
}

/** What the company owes the others of its group, against the thin-capitalisation limit. */
export function buildGroupDebtView(
  db: Db,
  { companyId, periodEndDate }: UyumRun,
  parameter: ViewReference | null,
  thinCap: ThinCapView,
  lines: readonly ParsedMizanLine[],
): GroupDebtView {
  const { equity, limit, partnerDebt, relatedDebt } = thinCap;
  if (limit.value === null || relatedDebt.value === null)
    return unavailable(periodEndDate, thinCap.resultText, parameter);
  const tradeOf = tradePart(db, lines, thinCap);
  const { asOf, rows, trade, debt } = highestDebts(db, companyId, periodEndDate, tradeOf);
  if (!rows.length)
    return unavailable(asOf, 'Dönem içinde şirketin borçlu olduğu grup içi kayıt yok.', parameter);

  // A Decimal is an object and so passes even at zero; a null value is what makes the records
  // incomplete.
  const complete = rows.every(({ counted }) => counted.value);
  const doubt = rows.find(({ counted }) => counted.status !== 'kesin')?.counted.note;
  const known = (amount: Decimal) => (doubt ? estimated(amount, [], doubt, 'para') : money(amount));
  const total = (amount: Decimal) =>
    toFigureDto(
      complete ? known(amount) : partial(amount, [], ['yabancı para kayıtların defter değeri'], 'para'),
    );
  const creditorOf = ({ creditorCompanyId }: IntercompanyEntryRow) => getCompany(db, creditorCompanyId);
  /** What the trial balance doesn't show on the accounts where such a debt stands, or on one that names its creditor. */
  const besidesAccounts = (of: typeof rows, accounts: readonly string[]) => {
    const creditors = [...new Set(of.flatMap((row) => creditorOf(row)?.name ?? []))];
    const shown = thinCap.components.filter(
      ({ code, label }) => isUnder(code, accounts) || creditors.some((name) => sameParty(label, name)),
    );
    const loans = sumOfDebts(of).minus(tradeOf(of));
    // The difference stops at zero, so accounts that show more than the records of one group of
    // creditors don't lower the debt of the other.
    return Decimal.max(loans.minus(sumOf(shown, ({ counted }) => D(counted.value ?? 0))), ZERO);
  };
  // The group's parent is a partner of the others.
  const [toParent = [], toOthers = []] = [true, false].map((isParent) =>
    rows.filter((row) => (creditorOf(row)?.groupRole === 'ana') === isParent),
  );
  const besides = besidesAccounts(toParent, PARTNER_ACCOUNTS).plus(
    besidesAccounts(toOthers, AFFILIATE_DEBTS),
  );
  // Say the related debt is 100, the parent's loans are 80 with 50 on its accounts, and the
  // others' are 20 with 40 on theirs. `besides` is 30 + 0, so the bounds are 100 and 130; a limit
  // of 110 gives excesses of 0 and 20, hence `DIKKAT`.
  const [lower, upper] = [Decimal.max(debt, relatedDebt.value), besides.plus(relatedDebt.value)];
  const allowed = D(limit.value);
  const excess = (bound: Decimal) => Decimal.max(bound.minus(allowed), ZERO);
  // An excess is no surer than its limit, so it takes over the limit's status. With incomplete
  // records the partial status stays.
  const excessFigure = (bound: Decimal) => ({
    ...total(excess(bound)),
    ...(complete && limit.status !== 'kesin' && { status: limit.status }),
  });
  /** The limit by the equity of the year's first day, as far as the last day's tells it. */
  const opening = () => {
    // Scales the limit with the equity: 200 at the end with a limit of 600, but 150 without the
    // profit, gives 450. Equity of zero or less can't be divided by in a meaningful way and leaves
    // a limit of zero.
    const atEnd = D(equity.value ?? 0);
    return atEnd.gt(0) ? equityWithoutProfit(atEnd, lines).times(allowed).div(atEnd) : ZERO;
  };
  const isEstimate = thinCap.equityBasis === 'donem_sonu_tahmini' && !upper.isZero();
  // An excess is told first, even if the thin-capitalisation test has no outcome of its own. Below
  // the limit that test's gap goes before the doubt about the opening equity, and a pass comes
  // last.
  const verdict = !excess(upper).isZero()
    ? verdictOf(excess(lower), excess(upper), complete)
    : thinCap.outcome === 'HESAPLANAMADI'
      ? { status: thinCap.status, text: thinCap.resultText }
      : isEstimate && upper.gt(opening())
        ? OPENING_UNKNOWN
        : verdictOf(ZERO, ZERO, complete);
  const dayText =
    asOf === periodEndDate ? '' : ` Grup borcu yılın en yüksek günü olan ${formatDateTR(asOf)} tarihinindir.`;
  const tradeText = trade.isZero()
    ? ''
    : ` Kayıtların ${formatTRY(trade)} tutarındaki kısmı satıcı hesaplarında duran mal ve hizmet borcudur, sayılmadı; aslında ödünçse hesabı ilişkili taraf olarak işaretleyin.`;
  return {
    available: true,
    reason: null,
    asOf,
    parameter,
    equity,
    limit,
    partnerDebt,
    note: DOUBLE_COUNT_NOTE,
    status: verdict.status,
    text: verdict.text + dayText + tradeText,
    groupDebt: total(debt),
    lowerBound: total(lower),
    upperBound: total(upper),
    excessLower: excessFigure(lower),
    excessUpper: excessFigure(upper),
    entries: rows.map(({ id, entryDate, reference, currency, amountMinor, counted }) => ({
      id,
      entryDate,
      reference,
      currency,
      amountMinor,
      counted: toFigureDto(counted),
    })),
    foreignCurrencyCount: rows.filter(({ currency }) => currency !== 'TRY').length,
  };
}
