// The declarations that a trial balance suggests.

import { setImmediate } from 'node:timers/promises';
import type { SQL } from 'drizzle-orm';
import { postedCode } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf, linesUnder } from '#shared/analiz/tablolar/lines/sums.ts';
import { lacksEquity, withoutEarlierIncome } from '#shared/analiz/tablolar/lines/turnovers-alone.ts';
import { TURETME_GRAFI } from '#shared/beyanname/derivation-graph.ts';
import { TURET_HESAPLAR, turetYaprakSatirlari } from '#shared/beyanname/estimates/accounts.ts';
import { withoutCancelledSales } from '#shared/beyanname/estimates/cancelled-sales.ts';
import {
  type ComputedEstimate,
  doesNotApply,
  type Estimate,
  type EstimatePeriod,
  turetEtiketi,
} from '#shared/beyanname/estimates/estimate.ts';
import { carriesVatOn, ownMonth, paidVat } from '#shared/beyanname/estimates/own-month.ts';
import { ownSpan } from '#shared/beyanname/estimates/own-span.ts';
import {
  hasFourthPeriod,
  type ProvisionalTaxpayer,
  parameterTrace,
  provisionalRateOn,
} from '#shared/beyanname/estimates/parameters.ts';
import {
  type EarlierQuarters,
  geciciDonemi,
  type QuarterReliefs,
  turetGecici,
} from '#shared/beyanname/estimates/provisional-tax.ts';
import { turetKdv } from '#shared/beyanname/estimates/vat.ts';
import {
  acilissizKdv,
  acilistakiKdv,
  ayinDevraldigiKdv,
  aylikNetlestir,
  type CarriedVat,
  carriedVat,
  enAzDevredenKdv,
  type MonthlyTrialBalance,
  oncekiDevredenKdv,
  openedWith,
} from '#shared/beyanname/estimates/vat-netting.ts';
import { betweenReadings, vatReadings } from '#shared/beyanname/estimates/vat-readings.ts';
import { namedByUse } from '#shared/beyanname/estimates/withheld-by-use.ts';
import {
  acilissizSatirlar,
  type OwedBefore,
  turetMuhtasar,
  withoutPaidBefore,
} from '#shared/beyanname/estimates/withholding.ts';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { storedTotals } from '#shared/beyanname/records/totals.ts';
import type { TuretmeDugumu } from '#shared/data/derivation-nodes.ts';
import { atOnce, type Steps, withPauses } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { monthEnd, monthOf, monthRange } from '#shared/dates/months.ts';
import { Decimal, ZERO } from '#shared/money/decimal.ts';
import { type Figure, partial } from '#shared/money/figure.ts';
import { minorToDecimal } from '#shared/money/minor.ts';
import { lawDayWithin } from '#shared/parametre/tax-year.ts';
import { type ParameterSet, resolveParameter } from '#shared/parametre/versions.ts';
import { isTaxedAbroad, TAXED_ABROAD } from '#shared/sirket/companies/abroad.ts';
import { taxedTypeOn } from '#shared/sirket/companies/association-business.ts';
import { MERKEZ_GV_SIRKET_TURLERI, provisionalTaxExemption } from '#shared/sirket/companies/company-types.ts';
import { granularityOf } from '#shared/sirket/periods/period-label.ts';
import { isCalendarYear } from '#shared/sirket/periods/year-days.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { financeByActivity } from '#shared/vergi/corporation-kinds.ts';
import { WITHHELD_VAT_ACCOUNTS } from '#shared/vergi/kdv/carried.ts';
import { KV_KODLARI } from '#shared/vergi/parameter-codes.ts';
import { isWithheldTax, PREPAID_TAX_ACCOUNT } from '#shared/vergi/withheld-tax.ts';
import { carriedByBook } from '../../../analiz/defter/view.ts';
import { correctedBefore } from '../../../analiz/runs/corrected-books.ts';
import { beyanEdilenKdvDevri } from '../../../beyanname/records/carried-vat.ts';
import { vatNettedWith } from '../../../beyanname/records/netted-with.ts';
import { oncekiGeciciVergi } from '../../../beyanname/records/provisional-tax.ts';
import { withheldBefore, withheldBeforeTrace } from '../../../beyanname/records/withheld-before.ts';
import type { Db } from '../../../db/connection.ts';
import { latestRunRef } from '../../../db/stores/analiz/analysis-runs.ts';
import { bookedPeriod, heldPeriod } from '../../../db/stores/analiz/held-period.ts';
import {
  lacksFirstTurnovers,
  mayBeginWithBalances,
  periodBefore,
  turnoversBeginOn,
  turnoversGoOnFrom,
} from '../../../db/stores/analiz/own-turnovers.ts';
import { linesOfAccounts } from '../../../db/stores/analiz/trial-balance-lines.ts';
import type { TrialBalanceRow } from '../../../db/stores/analiz/trial-balances.ts';
import { uncostedIn } from '../../../db/stores/analiz/uncosted-sales.ts';
import { finishedByVouchers } from '../../../db/stores/belge/finished-works.ts';
import {
  currencyDoubtOf,
  heldBooks,
  incomeBeginsOn,
  journalOpening,
  openingOfYear,
  tellsOpening,
} from '../../../db/stores/belge/journal-opening.ts';
import { ledgerOpeningInSteps } from '../../../db/stores/belge/ledger-opening.ts';
import {
  earlierLines,
  heldOnceNetted,
  invoicedAhead,
  monthsHidingTakenBack,
  postedAccounts,
  refundsOfMonths,
  returnedSales,
  vatOfMonths,
} from '../../../db/stores/belge/taken-back.ts';
import { withheldByVouchers } from '../../../db/stores/belge/withheld-tax.ts';
import { listDeclarations } from '../../../db/stores/beyanname/declarations.ts';
import { companyYears, isInFirstYears } from '../../../db/stores/sirket/fiscal-years.ts';
import type { FiscalPeriodRow } from '../../../db/stores/sirket/periods.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { waivedWageTax } from '../../../tesvik/personel/waived-tax.ts';
import { closedProfitInSteps } from '../../../vergi/girdiler/analysis.ts';
import { nothingCarriedInto } from '../../../vergi/girdiler/first-month.ts';
import { type CarriedMemos, carriedMemosIn } from '../../../vergi/girdiler/opened-memos.ts';
import { quarterBooks } from '../../../vergi/girdiler/quarter-books.ts';
import { quarterReliefs } from '../../../vergi/girdiler/year-reliefs.ts';
import type { DerivationContext, DerivationNode, NodeOutput, PeriodBooks } from '../node.ts';
import {
  currentMizan,
  MIZAN_GEREKIR,
  mizanIzi,
  mizanLines,
  oncekiKapanis,
  type PreviousClosing,
} from './trial-balance.ts';
import {
  beyannameGuncelMi,
  noEstimateOutput,
  replaceEstimates,
  tahminGeriGelmeli,
  type WrittenEstimate,
  withdrawEstimates,
} from './write-estimate.ts';

const MIZANSIZ = 'Dönemin mizanı yok ya da satırları okunamadı.';

/**
 * What one kind of declaration adds to the shared course of estimateNode and beyannameSonucu. The
 * two flags choose the period and the warnings; ofProfit is tested first in both places. Whatever
 * estimate reads beside the trial balance belongs in trace, or a change there leaves the
 * fingerprint as it was.
 */
interface Estimator {
  dugum: TuretmeDugumu;
  kind: DeclarationKind;
  /** It is made of turnovers, which books that begin within the period only have from then on. */
  ofTurnovers?: true;
  /** It is made of the year's profit. */
  ofProfit?: true;
  /** Of what it reads beside the trial balance. */
  trace?(books: PeriodBooks): string;
  /** What other records tell of the tax that was owed when the period began. */
  owedBefore?(books: PeriodBooks, mizan: TrialBalanceRow): Steps<OwedBefore | null>;
  /** The period is as long as the trial balance holds it. */
  estimate(
    lines: readonly ParsedMizanLine[],
    books: PeriodBooks,
    mizan: TrialBalanceRow,
    owedBefore: OwedBefore | null,
  ): Estimate;
}

function tahminMesaji(
  name: string,
  { durum, periodLabel, kismiAlanlar, eksikAlanlar }: WrittenEstimate,
): string {
  // The two outcomes in which nothing was written must return first, since everything after them
  // is worded as a written estimate. Counts of 0 are left out: kismiAlanlar 2 and eksikAlanlar 0
  // give only the part about 2 partial amounts.
  if (durum === 'gercek_var')
    return `${name}: ${periodLabel} için gerçek beyanname kaydı var; tahmin yazılmadı.`;
  if (durum === 'baska_donem')
    return `${name}: ${periodLabel} etiketli tahmin başka bir döneme ait (daha geç biten dönem kalır); tahmin yazılmadı.`;
  const partial = kismiAlanlar ? `; ${kismiAlanlar} tutar kısmi (alt sınır)` : '';
  const missing = eksikAlanlar ? `; ${eksikAlanlar} tutar için bilgi bekleniyor` : '';
  return `${name} mizandan hesaplandı (${periodLabel}, tahmini${partial}${missing}).`;
}

/** The day with which a program's books begin that another one kept before. */
function movedOn(db: Db, mizan: TrialBalanceRow): string | null {
  // ISO dates compare as strings. A company without a known first day counts as '', which sorts
  // before every date, so movedFrom then holds. If it began on 2024-03-01 and movedFrom is
  // 2024-03-01 too, no other program came before and the answer is null.
  const { movedFrom } = heldBooks(mizan) ?? {};
  return movedFrom && (companyYears(db, mizan.companyId).beganOn ?? '') < movedFrom ? movedFrom : null;
}

/** By the day on which a quarter's tax is declared a program's books hold weeks of the next one: then its vouchers tell. */
function endedQuarter(db: Db, mizan: TrialBalanceRow): FiscalPeriodRow {
  const period = bookedPeriod(db, mizan.id);
  if (!heldBooks(mizan)?.journalId) return period;
  const years = companyYears(db, period.companyId);
  // In a calendar year, books that run to 2024-05-10 are cut to 2024-03-31, the last quarter end
  // not after them. Books that end before the first quarter does keep their own end. The start
  // isn't touched.
  const ended = years
    .taxQuartersOf(years.fiscalYearOf(period))
    .findLast(({ endDate }) => endDate <= period.endDate);
  return ended ? { ...period, endDate: ended.endDate } : period;
}

function estimatedPeriod(
  db: Db,
  mizan: TrialBalanceRow,
  { ofTurnovers, ofProfit }: Estimator,
): FiscalPeriodRow {
  // Profit is reckoned to a quarter's end, so it needs neither the held period nor the first day
  // of the turnovers.
  if (ofProfit) return endedQuarter(db, mizan);
  const period = heldPeriod(db, mizan.id);
  if (!ofTurnovers) return period;
  const firstDay = movedOn(db, mizan) ?? turnoversBeginOn(db, mizan);
  // The return of its first month is a whole month's, on whatever day a company began.
  const isFirst = firstDay === companyYears(db, mizan.companyId).beganOn;
  // A company that began on 2024-03-15 gets 2024-03-01. A day from movedOn is later than the
  // company's beginning by definition, so it's never widened to the whole month.
  return { ...period, startDate: isFirst ? `${monthOf(firstDay)}-01` : firstDay };
}

/** A sum of all months lacks those before its books. */
function withoutFirstMonths(estimate: ComputedEstimate, note: string): ComputedEstimate {
  // A Decimal is an object and so truthy even at zero: known zeros become partial too, since the
  // absent months may have had amounts. Figures without a value stay as they are.
  const tutarlar = Object.entries(estimate.tutarlar).map(([key, figure]) => [
    key,
    figure.value ? partial(figure.value, figure.sources, ['Önceki aylar'], 'para', note) : figure,
  ]);
  return { ...estimate, tutarlar: Object.fromEntries(tutarlar), notlar: [...estimate.notlar, note] };
}

const TURNOVERS_OF_LAST_MONTHS =
  'Mizanın borç ve alacak sütunları dönemin yalnız son aylarını gösteriyor; önceki aylar bu tutarlarda yoktur. Dönemin ilk gününden başlayan bir mizan yükleyin.';

const SALES_OF_EARLIER_MONTHS =
  'Defter yıl içinde, önceki ayların bakiyeleriyle açılmış olabilir. O zaman matrah yılın başından beri yapılan satışları, KDV ise yalnız defterin kendi aylarını gösterir. Önceki ayların mizanını da yüklerseniz ayrılırlar.';

const TAKEN_BACK_UNKNOWN =
  'Bir günün ya da ayın kayıtları tek fişte toplanmış ve 360 alt hesaplarının adı hangi vergi olduğunu söylemiyor. Bu yüzden fişteki iptal ve iadelerin KDV’si ay sonu mahsubundan ayrılamıyor; tutarlar gerçekte farklı olabilir. Kesin tutar için beyannameyi kaydedin.';

/** A doubt about some of an estimate's figures stands beside each of them. */
function withDoubt<One extends Estimate>(estimate: One, doubt: string, fields: readonly string[]): One {
  // An estimate that isn't 'tamam' has no amounts to doubt, and if none of the named fields has a
  // value the doubt isn't told at all. Otherwise it is added behind a field's earlier note, and
  // once to the notes of the whole estimate.
  if (estimate.durum !== 'tamam' || !fields.some((key) => estimate.tutarlar[key]?.value)) return estimate;
  const tutarlar = Object.entries(estimate.tutarlar).map(([key, figure]) => [
    key,
    fields.includes(key) && figure.value
      ? { ...figure, note: [figure.note, doubt].filter(Boolean).join(' ') }
      : figure,
  ]);
  return { ...estimate, tutarlar: Object.fromEntries(tutarlar), notlar: [...estimate.notlar, doubt] };
}

const monthRuns = (until: string) =>
  `Kayıtlar ${formatDate(until)} gününe kadar gidiyor ve bu ay bitmedi: tutarlar beyannameye kadar değişir.`;

/** The sales stand beside their VAT, which may be that of fewer months. */
const OF_SALES = ['matrahMinor'];
/**
 * These three move with the VAT carried in; the sales and the calculated VAT don't.
 * withFormerCarry changes exactly these.
 */
const OF_CARRIED = ['indirilecekMinor', 'odenecekMinor', 'devredenMinor'];
const OF_VAT_RETURN = [...OF_SALES, 'hesaplananMinor', ...OF_CARRIED];

/**
 * The course shared by all estimators: find the trial balance, settle the period, estimate, then
 * either withdraw the kind's estimates or add warnings and replace them. The last await is the one
 * for owedBefore; from there on reading and writing run in one turn of the event loop.
 */
async function beyannameSonucu(asked: DerivationContext, estimator: Estimator): Promise<NodeOutput> {
  const { dugum, kind, estimate } = estimator;
  const name = TURETME_GRAFI[dugum].ad;
  const mizan = currentMizan(asked);
  if (!mizan) return { durum: 'basarisiz', mesaj: MIZANSIZ, kalici: true };
  // From here on the period is the estimated one, for the estimator as well as for writing and
  // withdrawing. Using asked further down would label the estimate with other dates.
  const ctx = { ...asked, period: estimatedPeriod(asked.db, mizan, estimator) };
  // The generator works in steps with setImmediate between them, so that long reading of vouchers
  // doesn't hold up the process.
  const owedBefore = estimator.owedBefore
    ? await withPauses(estimator.owedBefore(ctx, mizan), setImmediate)
    : null;
  const lines = mizanLines(ctx.db, mizan);
  const before = estimator.ofTurnovers && turnoversGoOnFrom(ctx.db, mizan);
  // A company taxed abroad never reaches its estimator. Where the turnovers go on from an earlier
  // trial balance, that one's income is taken out first, or it would be counted again in this
  // period.
  const result = isTaxedAbroad(ctx.company)
    ? doesNotApply(TAXED_ABROAD)
    : estimate(
        before ? withoutEarlierIncome(lines, mizanLines(ctx.db, before)) : lines,
        ctx,
        mizan,
        owedBefore,
      );
  if (result.durum !== 'tamam') {
    // An estimate from an earlier run must not outlive the finding that there is none now.
    withdrawEstimates(ctx, [kind]);
    return noEstimateOutput(name, result);
  }
  const missesUntil = estimator.ofProfit
    ? incomeBeginsOn(ctx.db, mizan)
    : estimator.ofTurnovers && movedOn(ctx.db, mizan);
  // The dated warning is for sums over the whole period only; a return of a single month lacks
  // nothing because of earlier months. If it doesn't apply, a trial balance of turnovers may still
  // show just the last months, which has a text of its own.
  const lacking =
    missesUntil && result.ayrinti.kapsam === 'donem_toplami'
      ? `Bu programın kayıtları ${formatDate(missesUntil)} gününde başlıyor; dönemin önceki ayları bu tutarlarda yoktur.`
      : estimator.ofTurnovers && lacksFirstTurnovers(mizan) && TURNOVERS_OF_LAST_MONTHS;
  const whole = lacking ? withoutFirstMonths(result, lacking) : result;
  const until = estimator.ofTurnovers && heldBooks(mizan)?.until;
  // Both doubts touch every figure that has a value. They come after withoutFirstMonths, so that
  // they are added to its notes instead of being replaced by them. A missing doubt passes the
  // estimate on unchanged.
  const written = [until && monthRuns(until), currencyDoubtOf(ctx.db, mizan)].reduce(
    (told, doubt) => (doubt ? withDoubt(told, doubt, Object.keys(told.tutarlar)) : told),
    whole,
  );
  const beyannameler = replaceEstimates(ctx, [kind], { trialBalanceId: mizan.id, version: mizan.version }, [
    written,
  ]);
  const mesaj = beyannameler.map((written) => tahminMesaji(name, written)).join(' ');
  return { durum: 'basarili', mesaj, detay: { beyannameler } };
}

/**
 * Turns an estimator into a node. parmakIzi has to follow the same choices as beyannameSonucu,
 * namely trial balance, period, earlier turnovers, taxation abroad and currency, because it stands
 * for what that function would read.
 */
const estimateNode = (estimator: Estimator): DerivationNode => ({
  modul: 'uyum',
  kaynak: MIZAN_GEREKIR,
  parmakIzi(whole) {
    const mizan = currentMizan(whole);
    if (!mizan) return null;
    // The dates enter the fingerprint on their own, since the company's first day can shift them
    // while the trial balance stays the same.
    const period = estimatedPeriod(whole.db, mizan, estimator);
    const before = estimator.ofTurnovers && turnoversGoOnFrom(whole.db, mizan);
    const read = [mizan, ...(before ? [before] : [])].map((one) => mizanIzi(whole.db, one));
    // trace gets the estimated period, as estimate does. For a company taxed abroad it isn't
    // asked, as its estimate isn't either. An estimator without a trace leaves an empty place in
    // the joined text.
    const own = isTaxedAbroad(whole.company) ? 'yurt dışı' : estimator.trace?.({ ...whole, period });
    const inOtherCurrency = currencyDoubtOf(whole.db, mizan) ?? [];
    // concat adds the currency doubt if there is one and nothing for the empty array, so books
    // without such a doubt have no extra part.
    return [...read, period.startDate, period.endDate, own].concat(inOtherCurrency).join('|');
  },
  uret: (ctx) => beyannameSonucu(ctx, estimator),
  guncelMi: beyannameGuncelMi,
  gittiMi: tahminGeriGelmeli,
  geriAl: (ctx) => withdrawEstimates(ctx, [estimator.kind]),
});

/**
 * With what the books before closed, unless those never told their opening and these do, as a new year's are printed without
 * earlier balances but with its opening entry: then these know better.
 */
function closingBefore(lines: readonly ParsedMizanLine[], books: PeriodBooks): PreviousClosing | undefined {
  const previous = oncekiKapanis(books);
  // If neither set of lines shows equity, the earlier closing is still used: it's passed over only
  // where the present books really know more.
  return previous && lacksEquity(previous.lines) && !lacksEquity(lines) ? undefined : previous;
}

/** What was filed holds over the balance of the books. */
const filedCarry = ({ db, company, period }: PeriodBooks) =>
  beyanEdilenKdvDevri(db, company.id, period.startDate);

/** What is estimated of the period before, as long as no return was filed for it. */
function estimatedBefore({ db, company, period }: PeriodBooks) {
  const before = periodBefore(db, period)?.period;
  // Only the first estimate found is used. Without an earlier period no query is made.
  const [estimate] = before
    ? listDeclarations(db, {
        companyId: company.id,
        periodId: before.id,
        kinds: ['kdv1'],
        statuses: ['turetilmis'],
      })
    : [];
  if (!estimate) return null;
  // The totals are compared with undefined, not tested for truth, because a stored 0 is a known
  // amount. counted needs both of its totals, month also a label of a single month.
  const { hesaplananMinor, matrahMinor, devredenMinor, odenecekMinor } = storedTotals(estimate);
  const counted =
    hesaplananMinor === undefined || matrahMinor === undefined
      ? null
      : { calculated: minorToDecimal(hesaplananMinor), sales: minorToDecimal(matrahMinor) };
  // Several months that were netted at once may have carried more.
  const month =
    granularityOf(estimate.periodLabel) === 'ay' && devredenMinor !== undefined && odenecekMinor !== undefined
      ? { carriedOn: minorToDecimal(devredenMinor), payable: minorToDecimal(odenecekMinor), counted }
      : null;
  // The parts serve different readers: totals goes into the fingerprint, while carried, counted
  // and month feed the reckoning. carried is null for an estimate of several months, though
  // counted may still be known.
  return { totals: estimate.totalsJson, carried: month?.carriedOn ?? null, counted, month };
}

type FormerCarry = NonNullable<ReturnType<typeof carriedByFormerBook>>;

/** Whoever kept a single-entry book until the last day before a period often opens the accounts without its VAT. */
function carriedByFormerBook({ db, period }: PeriodBooks) {
  const { startDate } = companyYears(db, period.companyId).fiscalYearOf(period);
  // Only a fiscal year's first period with no period before it qualifies; otherwise an earlier
  // closing would already hold the VAT and it would count twice.
  return startDate === period.startDate && !periodBefore(db, period)
    ? atOnce(carriedByBook(db, period))
    : null;
}

/** It pays the first VAT that is due; what is left of it is carried on. */
function withFormerCarry(estimate: Estimate, { amount, flaw }: FormerCarry): Estimate {
  if (estimate.durum !== 'tamam') return estimate;
  const { odenecekMinor: due, devredenMinor: left, indirilecekMinor: deducted } = estimate.tutarlar;
  // Zero amounts pass this test, as Decimals are objects. It stops only where one of the three is
  // unknown and the shift couldn't be kept in balance.
  if (!due?.value || !left?.value || !deducted?.value) return estimate;
  // With 100 carried in, 60 due and 0 left, 60 is paid: the deduction grows by 100, the amount due
  // falls to 0 and 40 is left. The rise in the deduction always equals the fall in what is due
  // plus the rise in what is left.
  const paid = Decimal.min(amount, due.value);
  const tutarlar = {
    ...estimate.tutarlar,
    indirilecekMinor: { ...deducted, value: deducted.value.plus(amount) },
    odenecekMinor: { ...due, value: due.value.minus(paid) },
    devredenMinor: { ...left, value: left.value.plus(amount).minus(paid) },
  };
  return withDoubt({ ...estimate, tutarlar }, flaw ?? '', OF_CARRIED);
}

const firstCarry = ({ db, company, period }: PeriodBooks) =>
  nothingCarriedInto(db, company.id, period.startDate);

/** By the vouchers; only the last journals of a period keep their lines. */
function vatByMonth(
  db: Db,
  { startDate, endDate }: EstimatePeriod,
  mizan: TrialBalanceRow,
  journalId: string,
  counted?: SQL,
): MonthlyTrialBalance[] | null {
  // Splits a journal into trial balances by month. The optional condition narrows the entries to
  // earlier ones; without it those of the journal are taken as vatOfMonths reads them. Null means
  // that the months can't be told and the caller must find another way.
  const named = linesOfAccounts(db, mizan.id, WITHHELD_VAT_ACCOUNTS);
  const nettedWith = vatNettedWith(db, mizan);
  // The trial balance doesn't name what has neither a balance nor a movement left.
  const codes = new Set(named.map(postedCode));
  const earlier = counted ? postedAccounts(db, journalId, WITHHELD_VAT_ACCOUNTS, counted) : [];
  // An earlier entry on an account that the trial balance doesn't list has no name to go by.
  // Leaving it out would make the months wrong without a sign, so the whole split is given up.
  if (earlier.some((code) => !codes.has(code))) return null;
  const known = vatOfMonths(db, journalId, nettedWith, counted);
  const refunds = refundsOfMonths(db, journalId, nettedWith, counted);
  if (!known.size) return null;
  // The outer months are cut to the period: 2024-01-15 to 2024-03-20 gives 01-15 to 01-31, 02-01
  // to 02-29 and 03-01 to 03-20. A month without entries stays in the row with no lines.
  return monthRange(monthOf(startDate), monthOf(endDate)).map((month, index) => {
    const donem = {
      startDate: index ? `${month}-01` : startDate,
      endDate: month === monthOf(endDate) ? endDate : monthEnd(month),
    };
    return { donem, lines: known.get(month) ?? [], ...refunds.get(month) };
  });
}

/**
 * What the year's earlier months carry into a period, or last year's into a new one. Some offices net a month after it is
 * over: until then balances only hold the months together, and they are netted one by one.
 */
function carriedByMonths({ db, company, period }: PeriodBooks, mizan: TrialBalanceRow, journalId: string) {
  // The fiscal year is that of the day before. A period from 2024-04-01 looks back to 2024-01-01,
  // one from 2024-01-01 to 2023-01-01 in a calendar year, so one rule serves both the year's
  // earlier months and last year's.
  const eve = addDays(period.startDate, -1);
  const { startDate } = companyYears(db, company.id).fiscalYearOf({ startDate: eve, endDate: eve });
  const span = [startDate, period.startDate] as const;
  const opening = openingOfYear(db, mizan, span);
  // Netting month by month has to start from what the year opened with. Without it the sum would
  // begin at an unknown amount, so nothing is told.
  if (!opening) return null;
  const label = `${formatDate(eve)} sonu`;
  const nettedWith = vatNettedWith(db, mizan);
  const held = heldOnceNetted(db, journalId, nettedWith, earlierLines(...span));
  // Where the books show the amount after netting, it is taken as it stands and no doubt about
  // single months applies.
  if (held) return { carried: carriedVat(held, label), isDoubted: false };
  const earlier = earlierLines(...span);
  const months = vatByMonth(db, { startDate, endDate: eve }, mizan, journalId, earlier);
  // Each failure on the way, no months or a netting without devreden, ends in null, and vatNode
  // goes on to its next source.
  const netted = months && aylikNetlestir(months, acilistakiKdv(opening));
  if (!netted || !('devreden' in netted)) return null;
  return {
    carried: carriedVat(netted.devreden, label),
    isDoubted: monthsHidingTakenBack(db, journalId, nettedWith, earlier).length > 0,
  };
}

/**
 * Estimates VAT in two stages: first the period's own lines are freed from what earlier months
 * left in them, then the VAT carried in is looked for in one source after another. The first
 * source that answers wins, so their order ranks them: a filed return, the vouchers, the books'
 * own signs, the closing before, an opening, and last a lower bound.
 */
export const vatNode = estimateNode({
  dugum: 'beyanname_kdv',
  kind: 'kdv1',
  ofTurnovers: true,
  trace(books) {
    const filed = filedCarry(books);
    // Without an earlier closing, 'ilk' marks a first month into which nothing is carried.
    // Otherwise the former book's amount is named, so that a change in that book shows.
    const previous =
      oncekiKapanis(books)?.iz ??
      (firstCarry(books) ? 'ilk' : `-${carriedByFormerBook(books)?.amount ?? ''}`);
    return filed
      ? `${filed.row.id}:${filed.devreden}|${previous}`
      : `${previous}|${estimatedBefore(books)?.totals ?? '-'}`;
  },
  estimate(read, books, mizan) {
    const journalId = heldBooks(mizan)?.journalId;
    // Books with a journal keep their lines, as their vouchers tell of returned sales further
    // down; printed ones have cancelled sales taken out of the lines themselves.
    const held = journalId ? read : withoutCancelledSales(read, books.period.endDate);
    const closing = closingBefore(held, books);
    const [printed, before] = journalId ? [held, closing?.lines] : namedByUse(held, closing?.lines ?? null);
    // The label and the rest of the closing stay, but its lines are those that namedByUse
    // returned, so both sides of later comparisons have been through the same step.
    const previous = closing && { ...closing, lines: before ?? closing.lines };
    const estimated = estimatedBefore(books);
    const isMonth = turetEtiketi(books.period).kapsam === 'ay';
    // Without a journal and without a told opening, the period's share can only be inferred from
    // the balances. The attempts by month, by span and by readings are for such books alone.
    const isPrinted = !journalId && !tellsOpening(mizan);
    const month =
      isPrinted && isMonth
        ? ownMonth(printed, previous?.lines ?? null, estimated?.carried ?? null, estimated?.counted)
        : null;
    const span = isPrinted && !isMonth ? ownSpan(printed, previous?.lines ?? null) : null;
    // At most one of the two is set, because one asks for a single month and the other for a
    // longer period.
    const known = month ?? span;
    const lines = known?.lines ?? printed;
    const months = journalId ? vatByMonth(books.db, books.period, mizan, journalId) : null;
    // Returns of 500 with 200 invoiced ahead leave 300. Null isn't zero here: it says that the
    // vouchers told nothing.
    const offSales =
      journalId && months
        ? returnedSales(books.db, journalId, vatNettedWith(books.db, mizan)).minus(
            invoicedAhead(books.db, journalId),
          )
        : null;
    const opened = known || tellsOpening(mizan) ? null : openedWith(lines);
    // The opening has to be separated only if nothing above has done so already. acilissizKdv may
    // fail to; then own is empty, the undivided lines are used, and the closing before is read
    // more narrowly below.
    const own =
      previous && !known && !opened && !tellsOpening(mizan)
        ? acilissizKdv(lines, previous.lines, estimated?.counted)
        : lines;
    const isDoubted =
      journalId &&
      offSales &&
      monthsHidingTakenBack(books.db, journalId, vatNettedWith(books.db, mizan)).length > 0;
    const filed = filedCarry(books);
    // What was filed leaves only a carried amount: payable is zero and counted null, as the
    // return's other amounts aren't taken up here. Otherwise the estimate of the month before
    // serves, if it was of one month.
    const last = filed
      ? { payable: ZERO, counted: null, carriedOn: filed.devreden, isFiled: true as const }
      : (estimated?.month ?? null);
    // For a span longer than a month a filed carry makes other readings needless; for a single
    // month they are still weighed against it.
    const readings =
      isPrinted && (isMonth || !filed) ? vatReadings(printed, before ?? null, books.period, last) : null;
    const former = filed ? null : carriedByFormerBook(books);
    // Each source below ends here, so that the same doubts are added whichever of them answered.
    const withCarried = (opening: CarriedVat | null, isCarryDoubted = false) => {
      // The former book steps in only if the source found nothing or zero; with a positive opening
      // its amount would be counted twice. The tax is then reckoned with zero carried in, and
      // withFormerCarry adds the amount afterwards.
      const lacking = opening?.tutar.gt(0) ? null : former;
      const carried = lacking ? { tutar: ZERO, kaynak: lacking.source } : opening;
      const likeliest = turetKdv(own ?? lines, books.period, carried, months ?? [], offSales, known);
      // Readings can only narrow or widen amounts that exist, so an estimate that isn't 'tamam' is
      // passed by.
      const read = readings && likeliest.durum === 'tamam' ? betweenReadings(likeliest, readings) : likeliest;
      const told = lacking ? withFormerCarry(read, lacking) : read;
      const result = isDoubted || isCarryDoubted ? withDoubt(told, TAKEN_BACK_UNKNOWN, OF_VAT_RETURN) : told;
      return mayBeginWithBalances(books.db, mizan)
        ? withDoubt(result, SALES_OF_EARLIER_MONTHS, OF_SALES)
        : result;
    };
    if (filed) return withCarried({ tutar: filed.devreden, kaynak: filed.source });
    const earlier = periodBefore(books.db, books.period)?.mizan;
    const isCorrected = earlier !== undefined && correctedBefore(mizan, earlier);
    // If the books before were corrected, their estimate comes ahead of the present balances. A
    // carried zero counts as an answer too, being a Decimal. Without such an estimate the search
    // goes on, but no longer through the months of the vouchers.
    if (isCorrected && estimated?.carried)
      return withCarried(carriedVat(estimated.carried, `${previous?.label ?? 'önceki dönem'} sonu`));
    const netted = journalId && !isCorrected ? carriedByMonths(books, mizan, journalId) : null;
    if (netted) return withCarried(netted.carried, netted.isDoubted);
    if (opened) return withCarried(opened);
    const printedOf = [printed, ...(previous ? [previous.lines] : [])];
    const neverOpened = printedOf.every(lacksEquity);
    // Whoever carries VAT on at times had none carried in where he paid just what the month before owed.
    const isNoneCarried =
      known?.hadToPay && (!printedOf.some(carriesVatOn) || estimated?.month?.payable.eq(paidVat(printed)));
    // Balances that never show equity may hide an opening, so an amount inferred from them is a
    // lower bound, unless the signs above say that none was carried.
    const isLeast = neverOpened && !isNoneCarried;
    if (month) {
      const label = previous ? `${previous.label} sonu` : 'mizanın kendi açılışı';
      // isMost marks an upper bound and isLeast a lower one. They are set apart from each other,
      // so one amount can have both marks.
      const carried = { ...carriedVat(month.carried, label), enCok: month.isMost };
      return withCarried(isLeast ? { ...carried, enAz: true } : carried);
    }
    if (span?.carried) {
      const carried = { ...carriedVat(span.carried, 'dönemin kendi mizanı'), enCok: span.isMost };
      return withCarried(isLeast ? { ...carried, enAz: true } : carried);
    }
    if (previous) {
      // If the opening couldn't be separated from the period's lines, only the account of VAT
      // carried on is read from the closing. Its other VAT balances are still inside the undivided
      // lines and would count twice.
      const closing = own ? previous.lines : linesUnder(previous.lines, [TURET_HESAPLAR.value.devredenKdv]);
      const carried = oncekiDevredenKdv(closing, `${previous.label} sonu`);
      return withCarried(neverOpened ? enAzDevredenKdv(lines, books.period, carried) : carried);
    }
    const opening = journalOpening(books.db, mizan);
    if (opening) return withCarried(acilistakiKdv(opening));
    const first = firstCarry(books);
    if (first) return withCarried(first);
    // From here there is no closing before, so neverOpened speaks of these lines alone. Where they
    // do show equity, what the month took over is read from them.
    if (!neverOpened) return withCarried(ayinDevraldigiKdv(lines, books.period));
    const none = carriedVat(ZERO, 'açılış bakiyeleri yok');
    const least = enAzDevredenKdv(lines, books.period, null) ?? { ...none, enAz: true };
    // A month that paid VAT while the lower bound is zero is taken to have had nothing carried in:
    // with 300 paid and a bound of 0, none is used, which has no mark of a lower bound. In other
    // cases the bound is kept as such.
    return withCarried(isMonth && least.tutar.isZero() && paidVat(lines).gt(0) ? none : least);
  },
});

/** As the company was then. */
const typeOf = ({ company, period }: PeriodBooks) => taxedTypeOn(company, period.endDate);
function mukellefOf(books: PeriodBooks): ProvisionalTaxpayer {
  // The company's type goes before its activity, so one of these types is 'kisi' even if its
  // activity code is one of finance. The type is that of the period's last day.
  if (MERKEZ_GV_SIRKET_TURLERI.includes(typeOf(books))) return 'kisi';
  return financeByActivity(books.company.naceCode) === 'evet' ? 'finans' : 'kurum';
}

const withoutMemosBefore = (lines: readonly ParsedMizanLine[], { on }: CarriedMemos): ParsedMizanLine[] =>
  turetYaprakSatirlari(lines).map((line) => {
    const before = on(line.accountCode);
    // A debit balance of 500 with 200 from before becomes 300. The turnovers aren't changed, and
    // neither are lines without an earlier amount.
    return before.gt(0) ? { ...line, debitBalance: line.debitBalance.minus(before) } : line;
  });

function quarterLines({
  db,
  company,
  period,
}: PeriodBooks): { lines: readonly ParsedMizanLine[]; finishedWork: Decimal } | null {
  // The lines run from the first day of the fiscal year to the quarter's end, not from the
  // period's own start, because the profit of a provisional return adds up over the year.
  const { startDate } = companyYears(db, company.id).fiscalYearOf(period);
  const days = { startDate, endDate: period.endDate };
  const books = atOnce(quarterBooks(db, { companyId: company.id, periodId: period.id }, days));
  // Gives the quarter's books the shape of trial balance lines. A net of 150 becomes a debit
  // balance of 150 and a credit of 0, a net of -80 a debit of 0 and a credit of 80, so neither
  // side is negative. No books give null.
  return (
    books && {
      finishedWork: books.finishedWork,
      lines: books.satirlar.map(({ kod, ad, net, borc, alacak }, index) => ({
        rowNo: index + 1,
        accountCode: kod,
        accountName: ad,
        debitTotal: borc,
        creditTotal: alacak,
        debitBalance: Decimal.max(net, ZERO),
        creditBalance: Decimal.max(net.negated(), ZERO),
      })),
    }
  );
}

/** What the year's returns before a quarter have calculated and set off. */
function earlierQuarters({ db, company, period }: PeriodBooks): EarlierQuarters | null {
  const years = companyYears(db, company.id);
  const quarters = years.taxQuartersOf(years.fiscalYearOf(period));
  const own = quarters.find(({ endDate }) => endDate === period.endDate);
  // The period must end exactly with a tax quarter. The first quarter has none before it, and null
  // keeps that apart from an earlier tax of zero.
  if (!own || own === quarters[0]) return null;
  const { hesaplanan, mahsupEdilenKesinti } = oncekiGeciciVergi(db, company.id, quarters);
  const calculated = hesaplanan(own.number);
  // A figure with something missing is dropped whole, as setting off too little would pass for an
  // exact amount. The withheld part may be unknown by itself and is then null.
  return calculated?.value && !calculated.missing?.length
    ? {
        calculated: calculated.value,
        withheld: mahsupEdilenKesinti(own.number)?.value ?? null,
        sources: calculated.sources,
      }
    : null;
}

/** Of a period for which a provisional return is filed. */
function reliefsOf({ db, company, period }: PeriodBooks): QuarterReliefs | undefined {
  const years = companyYears(db, company.id);
  // geciciDonemi answers with 'neden' when no provisional return belongs to the period; the
  // reliefs are then not looked up.
  if ('neden' in geciciDonemi(period, years, legalParameterSet(db).set)) return undefined;
  const place = { companyId: company.id, periodId: period.id };
  return atOnce(quarterReliefs(db, place, period.year, period.endDate));
}

/**
 * Persons are left out, and so is a company still in its first years on the period's last day. The
 * fingerprint and the estimate both ask here, so they can't disagree.
 */
const owesMinimum = (books: PeriodBooks): boolean =>
  mukellefOf(books) !== 'kisi' && !isInFirstYears(books.db, books.company.id, books.period.endDate);

function reliefsTrace(books: PeriodBooks, set: ParameterSet, lawDay: string): string {
  const reliefs = reliefsOf(books);
  if (!reliefs) return '';
  const { lostInZone, ofMinimumToo, ofOrdinaryTax, pastLosses, doubts, sparedTax, sparedOfMinimumToo } =
    reliefs;
  const minimum = owesMinimum(books) ? resolveParameter(set, KV_KODLARI.asgariOran, lawDay) : null;
  // Zero reliefs leave no part behind. A loss of 500 in lostInZone alone gives '|+500'. The signs
  // differ, so an amount that moves from one relief to another changes the text though the sum
  // stays. The minimum rate is named only beside reliefs that are weighed against it.
  return [
    ...(lostInZone.isZero() ? [] : [`|+${lostInZone}`]),
    ...(ofMinimumToo.isZero() ? [] : [`|-${ofMinimumToo}`]),
    ...(ofOrdinaryTax.plus(pastLosses).isZero()
      ? []
      : [`|-${ofOrdinaryTax}-${pastLosses}>${parameterTrace(minimum)}`]),
    ...(sparedTax.isZero() ? [] : [`|k${sparedTax}-${sparedOfMinimumToo}>${parameterTrace(minimum)}`]),
    ...doubts.map((doubt) => `|?${doubt}`),
  ].join('');
}

/**
 * The year before left nothing where withheld tax stands: whatever moved there is this year's. Of a client's first year the
 * ledger's opening voucher tells it.
 */
function beganWithoutPrepaidTax(books: PeriodBooks): boolean {
  const { db, period } = books;
  const lines = oncekiKapanis(books)?.lines ?? atOnce(ledgerOpeningInSteps(db, period, period.startDate));
  // Without any lines nothing is known, and every() would be true of an empty list, hence the test
  // of the length. If there are lines but none under the account, it did begin at zero.
  return lines.length > 0 && linesUnder(lines, [PREPAID_TAX_ACCOUNT]).every(isBalanced);
}

const isBalanced = (line: ParsedMizanLine): boolean => debitNetOf(line).isZero();

/** Only where an account is named for withheld tax does its beginning matter. */
function prepaidTrace(books: PeriodBooks): string {
  const mizan = currentMizan(books);
  // A trial balance that tells its opening answers the question itself, and the costlier look at
  // earlier books is spared. An account with another name leaves the fingerprint as it is.
  const isNamed =
    mizan &&
    !tellsOpening(mizan) &&
    linesOfAccounts(books.db, mizan.id, [PREPAID_TAX_ACCOUNT]).some(({ accountName }) =>
      isWithheldTax(accountName),
    );
  return isNamed && beganWithoutPrepaidTax(books) ? '|193' : '';
}

/** The year may be closed by the day on which its last quarter's tax is declared. */
function closedProfit(books: PeriodBooks): Figure | null {
  const { db, company, period } = books;
  // The run must be of the trial balance that is current now. After a newer one has come, the old
  // run's profit isn't used until the period is analysed again.
  const isAnalysed = latestRunRef(db, company.id, period.id)?.trialBalanceId === currentMizan(books)?.id;
  return isAnalysed ? atOnce(closedProfitInSteps(db, company.id, { periodId: period.id })) : null;
}

function kvIzi(books: PeriodBooks): string {
  // The estimate stops at the same exemption before it reads anything else, so rates and reliefs
  // needn't enter the fingerprint.
  if (provisionalTaxExemption(typeOf(books), books.company)) return '-';
  const { set } = legalParameterSet(books.db);
  const year = companyYears(books.db, books.company.id).fiscalYearOf(books.period);
  // Rates are looked up for a day within the fiscal year, the same for each parameter here, so
  // that one fingerprint can't mix versions of the law.
  const lawDay = lawDayWithin(year, books.period.endDate);
  const rate = parameterTrace(provisionalRateOn(set, lawDay, mukellefOf(books)));
  const ofProduction = resolveParameter(set, KV_KODLARI.uretimOrani, lawDay);
  const production = ofProduction ? `|u${parameterTrace(ofProduction)}` : '';
  const ownYear = isCalendarYear(year) ? '' : `|${year.startDate}|${year.endDate}|${year.unsure}`;
  const earlier = earlierQuarters(books);
  const before = earlier ? `|${earlier.calculated}:${earlier.withheld}` : '';
  const memos = atOnce(carriedMemosIn(books.db, currentMizan(books)));
  const carried = memos ? `|9-${memos.total}${memos.doubt ? '?' : ''}` : '';
  const closed = closedProfit(books)?.value;
  // Parts that don't apply are empty text, so a calendar year without reliefs, memos or earlier
  // quarters leaves little more than the rate. Each part that can appear has its own mark in
  // front.
  return `${rate}${production}${hasFourthPeriod(set, lawDay) ? '|4' : ''}${ownYear}${reliefsTrace(books, set, lawDay)}${before}${carried}${prepaidTrace(books)}${closed ? `|590:${closed}` : ''}`;
}

export const provisionalTaxNode = estimateNode({
  dugum: 'beyanname_gecici',
  kind: 'gecici',
  ofProfit: true,
  trace: kvIzi,
  estimate(lines, ended, mizan) {
    const exempt = provisionalTaxExemption(typeOf(ended), ended.company);
    if (exempt) return doesNotApply(exempt);
    const held = bookedPeriod(ended.db, mizan.id);
    // Books to 2024-05-10 with a quarter that ended on 2024-03-31 need lines rebuilt to that day,
    // as the trial balance also holds the weeks after it. With equal end dates its own lines
    // serve.
    const ofQuarter = ended.period.endDate < held.endDate ? quarterLines(ended) : null;
    // If the quarter's books can't be rebuilt, the whole booked period is estimated instead: lines
    // and dates must belong together, so the period goes back along with the lines.
    const books = ofQuarter ? ended : { ...ended, period: held };
    // Memo balances from before are taken out of the trial balance's lines only; those made by
    // quarterLines don't pass through this step.
    const memos = ofQuarter ? null : atOnce(carriedMemosIn(ended.db, mizan));
    const estimate = turetGecici(
      ofQuarter?.lines ?? (memos ? withoutMemosBefore(lines, memos) : lines),
      books.period,
      companyYears(books.db, books.company.id),
      legalParameterSet(books.db).set,
      mukellefOf(books),
      ofQuarter?.finishedWork ?? finishedByVouchers(books.db, mizan, books.period.endDate),
      tellsOpening(mizan) || beganWithoutPrepaidTax(books),
      withheldByVouchers(books.db, mizan, books.period.endDate),
      reliefsOf(books),
      earlierQuarters(books),
      owesMinimum(books),
      uncostedIn(books.db, mizan, books.period),
      closedProfit(ended),
    );
    return memos?.doubt ? withDoubt(estimate, memos.doubt, ['matrahMinor']) : estimate;
  },
});

/**
 * An unknown first day counts as '' and sorts before every date, so such a company isn't in its
 * first period.
 */
const isFirst = ({ db, company, period }: PeriodBooks): boolean =>
  (companyYears(db, company.id).beganOn ?? '') >= period.startDate;

const withheldOf = (estimate: Estimate) =>
  estimate.durum === 'tamam' ? estimate.tutarlar.toplamMinor?.value : null;

/**
 * Finds the tax that arose in the period from balances which may also hold older debts. The ways
 * are tried in order: a told opening, the closing before, records of what was owed, and last the
 * payments.
 */
function withheldTax(
  lines: readonly ParsedMizanLine[],
  books: PeriodBooks,
  mizan: TrialBalanceRow,
  owedBefore: OwedBefore | null,
): Estimate {
  if (tellsOpening(mizan)) return turetMuhtasar(lines, books.period, true);
  const previous = closingBefore(lines, books);
  const own = previous && acilissizSatirlar(lines, previous.lines);
  if (own) return turetMuhtasar(own, books.period, true);
  const told = owedBefore && turetMuhtasar(lines, books.period, false, owedBefore);
  // An exact amount owed before settles the question. If it's only the least that was owed, the
  // tax left for this period is at most what told says, and the payments are heard as well.
  if (told && !owedBefore.isLeast) return told;
  const byPayments = previous
    ? turetMuhtasar(lines, books.period)
    : turetMuhtasar(withoutPaidBefore(lines, books.period), books.period, firstCarry(books) !== null);
  // told works as a ceiling here: 900 against 1,200 by payments gives 900, while 1,500 against
  // 1,200 leaves the 1,200. Where the two are equal the reckoning by payments stands.
  return told && withheldOf(told)?.lt(withheldOf(byPayments) ?? 0) ? told : byPayments;
}

export const withholdingNode = estimateNode({
  dugum: 'beyanname_muhtasar',
  kind: 'muhtasar',
  ofTurnovers: true,
  // The waived tax is part of the fingerprint because it changes a note of the estimate though the
  // books stay the same; zero leaves no text.
  trace: (books) =>
    [
      oncekiKapanis(books)?.iz ?? (isFirst(books) ? 'ilk' : '-'),
      waivedWageTax(books.db, books.company.id, books.period) || '',
      withheldBeforeTrace(books.db, books.period),
    ].join(''),
  *owedBefore({ db, period }, mizan) {
    // Where the books tell their opening, withheldTax never looks at this amount, so the vouchers
    // aren't read for it.
    return tellsOpening(mizan) ? null : yield* withheldBefore(db, period, mizan);
  },
  estimate(lines, books, mizan, owedBefore) {
    const estimate = withheldTax(lines, books, mizan, owedBefore);
    // The books may owe all of it until the return is filed.
    const waived = waivedWageTax(books.db, books.company.id, books.period);
    // The amount payable isn't lowered, since the books may have taken the waived tax off already
    // and it would then be deducted twice. Only a note stands beside it, and none if nothing was
    // waived.
    return waived
      ? withDoubt(
          estimate,
          `Kayıtlı Ar-Ge ücret teşvikleri (${formatMoneyMinor(waived)}) bu vergiden terkin edilir; defterde 360’tan düşülmediyse ödenecek tutar o kadar azdır.`,
          ['odenecekMinor'],
        )
      : estimate;
  },
});
