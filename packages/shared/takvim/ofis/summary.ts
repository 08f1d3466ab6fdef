/*
 * Joins works, filings, document requests, fees and payments into the figures and issues of the
 * office's summary. buildOfficeSummary assesses each work with its filing, runs the fee book once,
 * and derives both figures and issues from these results. The functions after it need only the
 * issue entries: sorunlar ranks them, headlineOf and attentionOf turn them into text, and stepsOf,
 * issuesOf and nextOf lead from issue codes to tasks and screens through STEPS. A code must
 * therefore be spelled alike where it is raised and in STEPS. Nothing is kept between calls, and
 * the current day comes in as today.
 */
import { addMonthsClamped } from '../../dates/months.ts';
import { D } from '../../money/decimal.ts';
import { type Figure, figure, missing, partial } from '../../money/figure.ts';
import { fromMinor, minorToDecimal, sumMinor } from '../../money/minor.ts';
import { src } from '../../money/source-ref.ts';
import { paidTooMuchTexts } from '../../nakitplan/paid-too-much.ts';
import { formatDate } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import {
  computeFeeBook,
  type Fee,
  type FeeBook,
  type FeeBookRow,
  type FeePayment,
  MAX_SOURCES,
  repeatedFees,
  repeatedPayments,
} from './fee-book.ts';
import { assessFiling, type FilingAssessment, type FilingInput } from './filing.ts';
import { type DocState, OFIS_LISTE_GUN, OFIS_PATHS, type OfisIssue, ofisIssue } from './vocabulary.ts';
import { type AssessedWork, assessWork, isPaymentOnly, ofisDuePhase } from './work.ts';

/** A tax that a client's return asks for while nobody has opened the work of its day. */
export interface UnopenedTax {
  /** The calendar's row. */
  id: string;
  title: string;
  dueDate: string;
  /** What is left to pay; none where the return doesn't tell its tax. */
  minor: number | null;
  /** Its day passed long ago, and most often only the record of its payment is missing: nothing tells that it is unpaid. */
  isPerhapsPaid?: boolean;
}

/**
 * The keys that every record needs to become an issue entry; id ends up as the entry's recordId.
 */
interface OfClient {
  id: string;
  clientId: string;
  companyId: string;
}

export interface OfficeSummaryInput {
  /** Those that are done, checked and paid say nothing here and may be left out: `workCount` counts them too. */
  works: readonly (AssessedWork & OfClient)[];
  /**
   * Completion is computed from these two numbers and not from works. A total of 0 turns the
   * figures about works into missing ones.
   */
  workCount: { total: number; completed: number };
  unopenedTaxes?: readonly UnopenedTax[];
  filings: readonly (FilingInput & { workItemId: string })[];
  docs: readonly (OfClient & { title: string; state: DocState; neededBy: string | null })[];
  /** `endedOn` is the last day of the contract, or of the client's engagement before it. */
  fees: readonly (Fee & OfClient & { endedOn?: string | null })[];
  payments: readonly FeePayment[];
  /** Says which fees the contracts ask for and nobody has entered. */
  notEntered?: string | null;
  /** The same contract by contract. */
  feesLacking?: readonly (OfClient & { message: string })[];
  /** Contracts without a last day beside which a newer one began. */
  renewed?: readonly (OfClient & { message: string })[];
  today: string;
  windowDays: number;
}

export interface IssueEntry {
  issue: OfisIssue;
  /** The work, the document or the fee that it is about. */
  recordId: string;
  clientId: string;
  /**
   * attentionOf looks up the company's name by this when the entries come from several companies.
   */
  companyId: string;
}

export interface OfficeSummary {
  figures: Record<
    'upcoming' | 'overdue' | 'missingDocs' | 'completion' | 'pendingTax' | 'receivable' | 'overdueReceivable',
    Figure
  >;
  issues: IssueEntry[];
  feeBook: FeeBook;
}

/** A work item together with its filing. */
export function assessWorkWithFiling(
  work: AssessedWork,
  filing: FilingInput | undefined,
  today: string,
  windowDays: number,
): { filed: FilingAssessment | null; openMinor: number | null; issues: OfisIssue[] } {
  // The amount that the company's return asks for, when known, replaces the accrual noted in the
  // filing, so everything in filed rests on it. A dueMinor of 0 replaces it too, since only null
  // or undefined falls through. The noted amount stays untouched in filing for the comparison
  // further down.
  const current = filing && { ...filing, accrualMinor: work.dueMinor ?? filing.accrualMinor };
  const filed = current
    ? assessFiling(current, work.dueDate, work.title, work.paidTaxMinor, work.surchargeMinor)
    : null;
  // Either source is enough: a day in declaredOn, or a filing whose own fields prove the sending.
  // assessWork gets the answer, so a finished work isn't asked for a filing record that the
  // company's returns make needless.
  const proven = Boolean(work.declaredOn) || (filed !== null && filed.effectiveState !== 'hazirlandi');
  const ofWork = assessWork(work, today, windowDays, proven);
  // For a work that has ended, only its own issues remain; what the filing would raise and what it
  // leaves to pay are dropped.
  if (work.endedBecause) return { filed: null, openMinor: null, issues: ofWork };
  // If the work itself knows an overpayment, the filing's fazla_odeme is filtered out below, and
  // paidTooMuchTexts tells of it instead. Without the filter the same money would be reported
  // twice.
  const isLowered = work.overpaidMinor > 0;
  // Until something would show the payment there is nothing to do about it.
  const isAwaited = ofWork.some(({ code }) => code === 'odeme_gorunmedi' || code === 'odeme_soruluyor');
  const ofFiling = (filed?.issues ?? []).filter(
    ({ code }) => !(isLowered && code === 'fazla_odeme') && !(isAwaited && code === 'odeme_bekliyor'),
  );
  const issues = [...ofWork, ...ofFiling];
  const [noted, asked] = [filing?.accrualMinor ?? null, work.dueMinor];
  const openMinor = filed?.openMinor ?? 0;
  // Both amounts must be known, the return must ask for more than was noted, and something must
  // still be open. Once the difference is paid the issue goes away by itself, even if the filing
  // keeps the old accrual.
  if (openMinor > 0 && noted !== null && asked !== null && asked > noted)
    issues.push(
      ofisIssue(
        'tahakkuk_degisti',
        'uyari',
        `${work.title}: şirketin beyannamesi, beyan kaydındaki tahakkuktan (${formatMoneyMinor(noted, 'TRY')}) fazlasını istiyor. Beyanname düzeltildiyse kalan ${formatMoneyMinor(openMinor, 'TRY')} ödenmeli; kayda iki ödemenin toplamını yazın.`,
      ),
    );
  // An openMinor of 0 or null skips this: if the single payment covers the accrual exactly, it
  // makes no difference whether there were one or two.
  if (filed?.openMinor && work.isOneOfTwo)
    issues.push(
      ofisIssue(
        'ayni_odeme',
        'uyari',
        `${work.title}: nakit planındaki ve beyan kaydındaki ödeme aynı gün ve tutarda; tek ödeme sayıldı. İki ayrı ödemeyse beyan kaydına ikisinin toplamını yazın.`,
      ),
    );
  if (filing?.paidOn && work.isUnseenInBank)
    issues.push(
      ofisIssue(
        'odeme_ekstrede_yok',
        'bilgi',
        `${work.title}: ${formatDate(filing.paidOn)} günü ödendiği yazılmış; yüklenen ekstrede görünmüyor.`,
      ),
    );
  if (filing?.paidOn && filing.paidMinor && work.equalPaidOn)
    issues.push(
      ofisIssue(
        'ayni_odeme',
        'uyari',
        `${work.title}: beyan kaydında ${formatDate(filing.paidOn)}, nakit planında ${formatDate(work.equalPaidOn)} gününde aynı tutar (${formatMoneyMinor(filing.paidMinor, 'TRY')}) ödenmiş; tek ödeme sayıldı. İki kez ödendiyse fazlasının iadesini ya da mahsubunu isteyin (VUK md. 120); aynı ödemeyse yanlış olan günü düzeltin.`,
      ),
    );
  // Raised only while the filing's amount isn't settled exactly, because otherwise counting
  // heldMinor inside the later payment changes nothing that anyone has to act on.
  if (filed?.openMinor && work.heldMinor)
    issues.push(
      ofisIssue(
        'ayni_odeme',
        'uyari',
        `${work.title}: nakit planında ödenen ${formatMoneyMinor(work.heldMinor, 'TRY')} beyan kaydındaki daha sonraki ödemenin içinde sayıldı. Ayrı bir ödemeyse beyan kaydına ikisinin toplamını yazın.`,
      ),
    );
  // What the office's own form has too much is told there, unless a correction has left it.
  const isToldThere = (filed?.openMinor ?? 0) < 0 && !isLowered;
  // When the filing already reports an overpayment, the work's own overpaid amount is passed as 0
  // so that it isn't told again. paidTwiceMinor still goes through, as the filing's issue says
  // nothing about it.
  const told = isToldThere ? { overpaidMinor: 0, paidTwiceMinor: work.paidTwiceMinor } : work;
  for (const text of paidTooMuchTexts(work.title, told)) issues.push(ofisIssue('fazla_odeme', 'uyari', text));
  // A second instalment, and a return that only the company has recorded, have no filing of their own. Of an instalment
  // the work is its payment; a return's tax may still be open when its work is done, or be raised by a correction.
  const isPaid = work.stage === 'tamamlandi' && isPaymentOnly(work.title);
  // With a filing its open amount decides, even when that is null for an unknown accrual. Without
  // one, a finished work that is only a payment gives null, and any other work gives its
  // unpaidMinor.
  const left = filed ? filed.openMinor : isPaid ? null : work.unpaidMinor;
  // Exactly 0 left of the tax makes room for lateMinor, so the result can be above 0 although
  // filed.openMinor is 0. An overpayment stays negative and an unknown amount stays null.
  return { filed, openMinor: left === 0 ? (work.lateMinor ?? 0) : left, issues };
}

/**
 * A document needed by today isn't late yet; it becomes so the day after. One that has arrived or
 * has no day is never late.
 */
export const isDocLate = (
  { state, neededBy }: { state: DocState; neededBy: string | null },
  today: string,
): boolean => state !== 'alindi' && neededBy !== null && neededBy < today;

/**
 * The value counts every record, while the sources stop at MAX_SOURCES, so the list of sources can
 * be shorter than the number shown.
 */
const count = (records: readonly { id: string; title: string }[], table: string) =>
  figure(
    records.length,
    records.slice(0, MAX_SOURCES).map(({ id, title }) => src('kayit', id, title, { table })),
    { unit: 'adet' },
  );

/**
 * Sums the tax still to be paid over the assessed works and the taxes whose work nobody has
 * opened. Amounts that are unknown or doubtful stay out of the sum, and make the figure a partial
 * one that names what it lacks.
 */
function pendingTaxOf(
  assessed: readonly {
    work: AssessedWork & OfClient;
    filed: FilingAssessment | null;
    openMinor: number | null;
  }[],
  unopened: readonly UnopenedTax[],
): Figure {
  // Taxes that are perhaps paid are kept out of the total and only mentioned as lacking a payment
  // record. Those among them without an amount, or with 0, appear in neither list.
  const due = unopened.filter(({ isPerhapsPaid }) => !isPerhapsPaid);
  const late = unopened.filter(({ isPerhapsPaid, minor }) => isPerhapsPaid && minor);
  // Null, zero and negative amounts drop out here, so an overpaid return never lowers what others
  // owe: 91050 open beside -8950 gives 91050 and not 82100. The table name travels along because
  // the two kinds of rows come from different tables.
  const owed = [
    ...assessed.map(({ work, openMinor }) => ({ ...work, minor: openMinor, table: 'ofis_work_items' })),
    ...due.map((tax) => ({ ...tax, table: 'tax_calendar' })),
  ].flatMap(({ minor, ...tax }) => (minor && minor > 0 ? { ...tax, minor } : []));
  // Summed before the sources are cut to MAX_SOURCES, so the total also covers taxes that aren't
  // listed as a source.
  const total = minorToDecimal(sumMinor(owed.map(({ minor }) => minor)));
  const sources = owed
    .slice(0, MAX_SOURCES)
    .map(({ id, title, minor, dueDate, table }) =>
      src('kayit', id, title, { amount: fromMinor(minor), date: dueDate, table }),
    );
  // Counts returns proven sent whose accrual is unknown, and unopened taxes without an amount. A
  // known amount of 0 isn't lacking and doesn't count.
  const unknown =
    assessed.filter(({ filed }) => filed?.effectiveState === 'gonderildi' && filed.openMinor === null)
      .length + due.filter(({ minor }) => minor === null).length;
  const lateMinor = sumMinor(late.map(({ minor }) => minor ?? 0));
  const lacking = [
    ...(unknown ? [`${unknown} beyanın tahakkuk tutarı`] : []),
    ...(late.length
      ? [
          `son günü bir aydan önce geçmiş ve işi açılmamış ${late.length} verginin (${formatMoneyMinor(lateMinor, 'TRY')}) ödeme kaydı`,
        ]
      : []),
  ];
  // True when some amount rests on a return alone, from an unopened tax or from a work without a
  // filing; only then does the note get the sentence about stamp duty.
  const isWithoutSlip =
    due.some(({ minor }) => minor) || assessed.some(({ filed, openMinor }) => !filed && openMinor);
  const ofReturns = isWithoutSlip
    ? ' Tahakkuk fişi kaydedilmemiş beyannamelerin damga vergisi bu tutarda olmayabilir.'
    : '';
  // A single lacking item is enough for a partial figure. The note on what the sum covers goes
  // only with the complete one.
  return lacking.length
    ? partial(total, sources, lacking, 'para')
    : figure(total, sources, {
        unit: 'para',
        note: `Yalnız tutarı kayıtlı vergileri kapsar; son günü ${OFIS_LISTE_GUN} günden uzak olanları işleri açılınca.${ofReturns}`,
      });
}

const MAY_BE_TOO_MUCH =
  'İki kez girilmiş ya da işin bitişinden sonraki bir döneme ait görünen ücretleri de içerir; öyleyse arşive alın.';

const MAY_BE_PAID_AHEAD =
  'Bir ücretine fazla ödeme yazılmış mükelleflerin öteki ücretlerini de içerir; peşin ödemeyse alacak o kadar azdır.';

/**
 * Each issue list below keeps the order of its input, and the lists follow each other in a fixed
 * order: works, late documents, contracts, then fees. The ranking by severity happens later, in
 * sorunlar.
 */
export function buildOfficeSummary(input: OfficeSummaryInput): OfficeSummary {
  const { works, workCount, unopenedTaxes = [], docs, fees, today, windowDays } = input;
  // One filing per work is expected; if two had the same workItemId, the later one in the input
  // would win.
  const filings = new Map(input.filings.map((filing) => [filing.workItemId, filing]));
  const assessed = works.map((work) => ({
    work,
    ...assessWorkWithFiling(work, filings.get(work.id), today, windowDays),
  }));
  // The rows of this book are read by position further down, so they must stay in the order of
  // fees.
  const feeBook = computeFeeBook(fees, input.payments, today);
  // What falls due within a month may be for the last one.
  const afterEnd = fees.filter(({ dueOn, endedOn }) => endedOn && dueOn > addMonthsClamped(endedOn, 1));
  const repeated = repeatedFees(fees);
  const twicePaid = repeatedPayments(input.payments);
  // Fees due after the end of the work and fees that look entered twice. They still count in the
  // receivable; being here only makes that total an estimate. For work that ended on 15 January, a
  // fee due on 15 February isn't among them, while one due on 16 February is.
  const inDoubt = new Set([...afterEnd, ...repeated].map(({ id }) => id));
  // Clients with at least one fee still open. The message about an overpaid fee uses this to add
  // that the excess wasn't deducted from the receivable.
  const owing = new Set(feeBook.rows.flatMap((row) => (row.openMinor > 0 ? row.clientId : [])));
  const overpaid = new Map(
    feeBook.rows.flatMap((row) => (row.overpaidMinor > 0 ? [[row.feeId, row] as const] : [])),
  );
  // What came too much for one fee is often the next ones, paid ahead.
  const paysAhead = new Set([...overpaid.values()].map(({ clientId }) => clientId));
  // Gives a total its doubts: if an open fee among the counted rows may be too much or paid ahead,
  // or the contracts ask for fees not entered, the status becomes an estimate and the reasons
  // become its note. The amount itself never changes. The filter passed as counts must match the
  // total, so that the overdue figure isn't doubted because of a fee that isn't overdue.
  const receivable = (total: Figure, counts: (row: FeeBookRow) => boolean): Figure => {
    const open = feeBook.rows.filter((row) => row.openMinor > 0 && counts(row));
    const notes = [
      ...(open.some(({ feeId }) => inDoubt.has(feeId)) ? [MAY_BE_TOO_MUCH] : []),
      ...(open.some(({ clientId }) => paysAhead.has(clientId)) ? [MAY_BE_PAID_AHEAD] : []),
      ...(input.notEntered ? [input.notEntered] : []),
    ];
    // A total without a value is returned unchanged, because an estimate needs an amount to speak
    // of.
    return notes.length && total.value ? { ...total, status: 'tahmini', note: notes.join(' ') } : total;
  };
  const entry = ({ id, clientId, companyId }: OfClient, issue: OfisIssue) => ({
    issue,
    recordId: id,
    clientId,
    companyId,
  });

  // Works for which ofisDuePhase gives nothing are grouped under undefined and so enter neither
  // the upcoming nor the overdue count.
  const byPhase = Map.groupBy(works, (work) => ofisDuePhase(work, today, windowDays)?.phase);
  // compute is a function so that it runs only when there are works; completion divides by
  // workCount.total and would otherwise divide by 0. Completion is a fraction: 3 done of 4 gives
  // 0.75.
  const ofWork = (unit: Figure['unit'], compute: () => Figure) =>
    workCount.total
      ? compute()
      : missing('Henüz dönem işi yok; Dönem İş Listesi’nden oluşturun.', [], ['dönem işi'], unit);
  return {
    figures: {
      upcoming: ofWork('adet', () => count(byPhase.get('yaklasiyor') ?? [], 'ofis_work_items')),
      overdue: ofWork('adet', () => count(byPhase.get('gecikmis') ?? [], 'ofis_work_items')),
      missingDocs: count(
        docs.filter(({ state }) => state !== 'alindi'),
        'ofis_doc_requests',
      ),
      completion: ofWork('yuzde', () =>
        figure(D(workCount.completed).div(workCount.total).toDecimalPlaces(6), [], {
          unit: 'yuzde',
          note: `${workCount.total} işten ${workCount.completed} tanesi tamamlandı.`,
        }),
      ),
      pendingTax: unopenedTaxes.length
        ? pendingTaxOf(assessed, unopenedTaxes)
        : ofWork('para', () => pendingTaxOf(assessed, [])),
      receivable: receivable(feeBook.open, () => true),
      overdueReceivable: receivable(feeBook.overdueOpen, ({ overdue }) => overdue),
    },
    issues: [
      ...assessed.flatMap(({ work, issues }) => issues.map((issue) => entry(work, issue))),
      ...docs
        .filter((doc) => isDocLate(doc, today))
        .map((doc) =>
          entry(
            doc,
            ofisIssue(
              'geciken_belge',
              'uyari',
              `${doc.title}: belge ${formatDate(doc.neededBy)} tarihine kadar gelmedi.`,
            ),
          ),
        ),
      // No list shows them, so they are told before those that are late.
      ...(input.feesLacking ?? []).map((one) =>
        entry(one, ofisIssue('ucret_girilmemis', 'uyari', one.message)),
      ),
      ...(input.renewed ?? []).map((one) =>
        entry(one, ofisIssue('sozlesme_yenilendi', 'uyari', one.message)),
      ),
      ...fees.flatMap((fee, index) => {
        // Relies on rows and fees sharing their index. A fee due today or not overdue has no
        // positive number of days and raises nothing.
        const days = feeBook.rows[index]?.daysOverdue;
        return days
          ? entry(
              fee,
              ofisIssue('geciken_ucret', 'uyari', `${fee.label}: ücretin vadesi ${days} gün önce geçti.`),
            )
          : [];
      }),
      ...afterEnd.map((fee) =>
        entry(
          fee,
          ofisIssue(
            'bitisten_sonra_ucret',
            'uyari',
            `${fee.label}: iş ${formatDate(fee.endedOn ?? null)} gününde bitti, ücretin vadesi ${formatDate(fee.dueOn)}. Bitişten sonraki bir dönem içinse arşive alın; alacakta sayılıyor.`,
          ),
        ),
      ),
      ...repeated.map((fee) =>
        entry(
          fee,
          ofisIssue(
            'ucret_iki_kez',
            'uyari',
            `${fee.label}: aynı tutar ve vadeyle birden çok kez girilmiş görünüyor; alacakta hepsi sayılır. Tekrarsa arşive alın.`,
          ),
        ),
      ),
      ...fees.flatMap((fee) => {
        // A fee whose payments look recorded twice is skipped here, since the next list tells of
        // it with the likelier cause, and one mistake should not raise two issues.
        const row = overpaid.get(fee.id);
        return row && !twicePaid.has(fee.id)
          ? entry(
              fee,
              ofisIssue(
                'ucret_fazla_tahsilat',
                'uyari',
                `${fee.label}: ${formatMoneyMinor(row.overpaidMinor, 'TRY')} fazla tahsil edilmiş. Tutar yanlış girildiyse tahsilatı düzeltin. Başka bir ücretin peşin ödemesiyse bu tahsilatı ücretin tutarına indirip fazlasını o ücrete yazın${owing.has(row.clientId) ? '; alacaktan düşülmedi' : ''}.`,
              ),
            )
          : [];
      }),
      ...fees.flatMap((fee) => {
        const doubt = twicePaid.get(fee.id);
        return doubt
          ? entry(fee, ofisIssue('ucret_tahsilati_iki_kez', 'uyari', `${fee.label}: ${doubt}`))
          : [];
      }),
    ],
    feeBook,
  };
}

/** In place of a summary, while a company is chosen that the office doesn't look after. */
export const OUTSIDE_PORTFOLIO = 'Seçili şirket portföyde değil.';
export const OUTSIDE_NEXT =
  'Ofisin mükelleflerini görmek için "Tüm şirketler"i seçin ya da bu şirketi portföye ekleyin.';

/**
 * Issues of severity bilgi are not counted, so a list holding nothing else still gets the last
 * sentence, which says that no open warning was found.
 */
export function headlineOf(issues: readonly IssueEntry[], clients: number): string {
  if (!clients) return 'Portföyde henüz mükellef yok; mükellef ekledikçe bu özet dolar.';
  const counted = (severity: OfisIssue['severity']) =>
    issues.filter(({ issue }) => issue.severity === severity).length;
  const [critical, warnings] = [counted('kritik'), counted('uyari')];
  if (critical)
    return `${clients} mükellefte ${critical} kritik ve ${warnings} dikkat edilecek madde var; önce kritik olanları çözün.`;
  if (warnings) return `${clients} mükellefte ${warnings} dikkat edilecek madde var; kritik madde yok.`;
  return `${clients} mükellef için açık bir uyarı çıkmadı; bu, tüm yükümlülüklerin yerine getirildiği anlamına gelmez.`;
}

/** The critical ones, then the warnings; last that a return was late: nobody can change it, and lists show the first ones only. */
export function sorunlar(entries: readonly IssueEntry[]): IssueEntry[] {
  // One pass for each severity keeps the order of the entries within it, and whatever is neither
  // kritik nor uyari falls out.
  const found = ['kritik', 'uyari'].flatMap((severity) =>
    entries.filter(({ issue }) => issue.severity === severity),
  );
  // Object.groupBy leaves out a key without members, so the defaults are needed when there are no
  // late returns or nothing else.
  const { over = [], open = [] } = Object.groupBy(found, ({ issue }) =>
    issue.code === 'gec_gonderim' ? 'over' : 'open',
  );
  return [...open, ...over];
}

const MOST_ATTENTION_ITEMS = 12;

export function attentionOf(
  entries: readonly IssueEntry[],
  companyName: ReadonlyMap<string, string>,
  severalCompanies: boolean,
): string[] {
  // The company's name goes into the text before duplicates are removed, so the same message for
  // two differently named companies stays as two items.
  const texts = sorunlar(entries).map(({ issue, companyId }) =>
    severalCompanies ? `${companyName.get(companyId) ?? 'Şirket'}: ${issue.message}` : issue.message,
  );
  // Duplicates go before the cut, so repeated messages don't use up the 12 places.
  return [...new Set(texts)].slice(0, MOST_ATTENTION_ITEMS);
}

/** What to do about which issues, the most urgent first. */
const STEPS = [
  { codes: ['gecikmis_is'], adim: 'Geciken işleri tamamlayın.', rota: OFIS_PATHS.donemIsleri },
  { codes: ['yaklasan_is'], adim: 'Son günü yaklaşan işleri öne alın.', rota: OFIS_PATHS.donemIsleri },
  {
    codes: ['gonderildi_kanitsiz', 'odeme_kanitsiz', 'beyan_kaydi_yok', 'tahakkuk_bilinmiyor'],
    adim: 'Beyan kayıtlarındaki eksik bilgileri tamamlayın.',
    rota: OFIS_PATHS.donemIsleri,
  },
  {
    codes: ['onay_bekliyor', 'onay_reddedildi'],
    adim: 'Müşteri onaylarını sonuçlandırın.',
    rota: OFIS_PATHS.donemIsleri,
  },
  {
    codes: ['sorumlu_yok', 'kontrol_eden_yok', 'kontrolsuz_tamam'],
    adim: 'İşlere sorumlu ve kontrol eden atayın.',
    rota: OFIS_PATHS.donemIsleri,
  },
  {
    codes: ['tahakkuk_degisti', 'ayni_odeme', 'odeme_soruluyor', 'odeme_bekliyor', 'fazla_odeme'],
    adim: 'Vergi ödemelerini tahakkukla karşılaştırıp kaydedin.',
    rota: OFIS_PATHS.donemIsleri,
  },
  { codes: ['geciken_belge'], adim: 'Geciken belgeleri müşteriye hatırlatın.', rota: OFIS_PATHS.belgeIsteme },
  {
    codes: ['ucret_girilmemis'],
    adim: 'Sözleşmelere göre eksik görünen ücretleri girin.',
    rota: OFIS_PATHS.sozlesmeAlacak,
  },
  {
    codes: ['sozlesme_yenilendi'],
    adim: 'Yerine yenisi başlayan sözleşmelerin bitiş tarihini yazın.',
    rota: OFIS_PATHS.sozlesmeAlacak,
  },
  {
    codes: ['ucret_iki_kez'],
    adim: 'İki kez yazılmış görünen ücretleri denetleyin.',
    rota: OFIS_PATHS.sozlesmeAlacak,
  },
  {
    codes: ['ucret_tahsilati_iki_kez'],
    adim: 'İki kez yazılmış görünen tahsilatları denetleyin.',
    rota: OFIS_PATHS.sozlesmeAlacak,
  },
  {
    codes: ['ucret_fazla_tahsilat'],
    adim: 'Fazla tahsil edilmiş görünen ücretleri denetleyin.',
    rota: OFIS_PATHS.sozlesmeAlacak,
  },
  {
    codes: ['bitisten_sonra_ucret'],
    adim: 'İş bittikten sonraki ücretleri denetleyin.',
    rota: OFIS_PATHS.sozlesmeAlacak,
  },
  { codes: ['geciken_ucret'], adim: 'Vadesi geçmiş ücretleri tahsil edin.', rota: OFIS_PATHS.sozlesmeAlacak },
];

/** Each with the first record that asks for it. */
export const stepsOf = (entries: readonly IssueEntry[]) =>
  STEPS.flatMap(({ codes, ...step }) => {
    // The steps come in the order of STEPS, whatever the order of the entries. Within a step the
    // first matching entry gives the record to open, so the caller's order decides which one that
    // is.
    const first = entries.find(({ issue }) => codes.includes(issue.code));
    return first ? [{ ...step, satir: first.recordId }] : [];
  });

/** The screen of the office on which an issue is dealt with. */
export const issuePath = (code: string): string =>
  STEPS.find(({ codes }) => codes.includes(code))?.rota ?? OFIS_PATHS.donemIsleri;

/** What a screen of the office is about: its own issues, or all of them where the clients stand. */
export function issuesOf(
  entries: readonly IssueEntry[],
  screen: keyof typeof OFIS_PATHS,
): readonly IssueEntry[] {
  if (screen === 'portfoy') return entries;
  // Codes that no step lists, such as gec_gonderim, get the path of donemIsleri from issuePath and
  // therefore show up on that screen.
  return entries.filter(({ issue }) => issuePath(issue.code) === OFIS_PATHS[screen]);
}

export function nextOf(entries: readonly IssueEntry[], emptyText: string): string[] {
  const steps = stepsOf(entries);
  // The text for an empty list also appears when there are entries but none of their codes belongs
  // to a step.
  return steps.length ? steps.map(({ adim }) => adim) : [emptyText];
}
