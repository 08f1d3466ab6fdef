// What a certificate brings into the corporate tax return, line by line.
import { type Decimal, ONE, toMoney, toRatio, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { settledFigure } from '../../../money/settled.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { formatTRY } from '../../../text/display.ts';
import { topla } from '../../../vergi/hesap/arithmetic.ts';
import { yuzdeMetni } from '../../../vergi/hesap/texts.ts';
import { ESKI_HAK_SINIRI, kullanim } from '../../../vergi/tesvik/limits.ts';
import { contributionPoolOf } from '../belge/evaluate.ts';
import { certificateSource, type SpendingRecord, summarizeSpendings } from '../belge/spendings.ts';
import { type IncentiveParameterSet, parameterSource, statusOf } from '../parameters.ts';
import { CONTRIBUTION_SOURCE_LABELS } from '../records.ts';
import {
  endedUse,
  entitlementOf,
  GENEL_ORAN_NOTU,
  isBlock,
  type LedgerCertificate,
  type LedgerUse,
  NO_SPECIAL_EARNINGS,
  reducedRateOf,
  type SpecialEarnings,
  savingsOf,
  usedIn,
} from './entitlement.ts';
import { comparePeriods, periodLabel, periodYear } from './periods.ts';

export const TESVIK_GUIDE_DISCLAIMER =
  'Bu döküm beyannameyi hazırlamanıza yardım eder; beyannamenin yerine geçmez. Satır adları beyannamenin yılına göre değişebilir; tutarları belgenizle ve güncel beyanname kılavuzuyla karşılaştırın.';

export const GUIDE_TABLE_NAME =
  'Kurumlar vergisi beyannamesi: indirimli kurumlar vergisine tabi yatırımlar (KVK md. 32/A)';

/**
 * `pool` is left out of the certificate because `buildDeclarationGuide` works it out from
 * `spendings`; a caller cannot hand in a contribution that disagrees with the recorded spending.
 */
export interface GuideInput {
  certificate: Omit<LedgerCertificate, 'pool'> & {
    /** Of issue, else the start of its validity. */
    date: string | null;
    investment: Decimal;
    contributionRate: Decimal;
    /** Why the period lies before the certificate. */
    notBegun?: string | null;
  };
  spendings: readonly SpendingRecord[];
  /** The active records of the certificate. */
  uses: readonly LedgerUse[];
  /**
   * Null leaves the rows about the certificate filled, while the amounts of the period become
   * missing figures that ask for a period.
   */
  period: string | null;
  /** The base that is to be declared; without it the ledger's records of the period's year count. */
  taxableBase: Decimal | null;
  /** What of that base comes from production and exports. */
  special?: SpecialEarnings;
  /** The base comes from other income, during the investment. */
  investmentPeriod: boolean;
}

/**
 * In a computed guide `reducedBase` can still be a missing figure, namely when the certificate's
 * discount leaves no difference between the two rates.
 */
export interface GuideSummary {
  reducedRate: Figure;
  earnedContribution: Figure;
  remainingAtStart: Figure;
  currentUse: Figure;
  carryForward: Figure;
  reducedBase: Figure;
}

/**
 * At most one of `text` and `figure` is filled. Both are null when the certificate has no date.
 */
export interface GuideRow {
  field: string;
  /** What is no figure: a number or a date. */
  text: string | null;
  figure: Figure | null;
  explanation: string;
}

/**
 * When `computed` is false, `steps` is empty, `warnings` holds the reason alone and the summary's
 * figures are missing with that same reason as their note; `rows` keeps its full length either
 * way.
 */
export interface DeclarationGuide {
  computed: boolean;
  tableName: string;
  rows: GuideRow[];
  steps: string[];
  warnings: string[];
  summary: GuideSummary;
}

/**
 * The five amounts can share one missing figure as they have the same unit; the rate needs its
 * own, in percent.
 */
export function emptySummary(note: string): GuideSummary {
  const unknown = missing(note, [], [], 'para');
  return {
    reducedRate: missing(note, [], [], 'yuzde'),
    earnedContribution: unknown,
    remainingAtStart: unknown,
    currentUse: unknown,
    carryForward: unknown,
    reducedBase: unknown,
  };
}

const NO_PERIOD = 'Tutarların hesaplanması için beyan edilecek dönemi seçin.';

/**
 * `summaryOf` gives either this or a plain string, so callers tell success from refusal by
 * `typeof`.
 */
type Computed = { summary: GuideSummary; steps: string[]; warnings: string[] };

/** The summary, or why there is none. */
function summaryOf(input: GuideInput, pool: Figure, parameters: IncentiveParameterSet): Computed | string {
  const { certificate, uses, period, taxableBase, investmentPeriod } = input;
  if (!period) return NO_PERIOD;
  if (!pool.value) return pool.note ?? 'Katkı havuzu hesaplanamadı.';
  const year = periodYear(period);
  // Records after the chosen period stay out, even within its year. As a year sorts after its
  // quarters, '2026' takes in 2026-Q1 to 2026-Q4 and the annual record, while '2026-Q2' stops at
  // the second quarter.
  const declared = uses.filter(
    (use) => periodYear(use.period) === year && comparePeriods(use.period, period) <= 0,
  );
  // What the ledger holds was admitted when it was written, from whichever earnings.
  const fromLedger = !taxableBase && declared.length > 0;
  // Other income is assumed only for a base typed during the investment, or where no records stand
  // in for it. Amounts from the ledger are looked up as the investment's own, whatever source each
  // record names.
  const source = investmentPeriod && !fromLedger ? 'diger' : 'yatirim';
  // The pool passed here is the one just worked out from the spendings. `idle` is cleared for
  // ledger amounts only; for a typed base the certificate's own value goes through.
  const right = entitlementOf(
    { ...certificate, pool, ...(fromLedger && { idle: null }) },
    pool.value,
    uses,
    { period, source, investmentPeriod },
    parameters,
  );
  if (isBlock(right)) return right.message;

  // A typed base takes the place of what the ledger holds from the same source.
  const kept = taxableBase ? declared.filter((use) => use.source !== source) : declared;
  if (!taxableBase && !declared.length)
    return `${periodLabel(period)} için defterde kullanım kaydı yok; beyan edeceğiniz matrahı yazın.`;
  // An ended right stops a typed base. Amounts already in the ledger are still shown, and the same
  // message joins the warnings below.
  const end = endedUse(certificate, year);
  const hasRecords = uses.some((use) => periodYear(use.period) === year);
  if (end && (taxableBase || !hasRecords)) return end.message;

  const { corporateRate, difference, left, otherLeft, lost, raised, raise, warnings } = right;
  const { special = NO_SPECIAL_EARNINGS } = input;
  // Null without a typed base, which is why everything derived from `slices` and `own` below falls
  // back to the records.
  const slices = taxableBase && savingsOf(taxableBase, special, right, parameters);
  if (slices && isBlock(slices)) return slices.message;
  // The typed base brings its saving only up to what is left, and other income has its own
  // remainder in `otherLeft`.
  const own = slices && kullanim(slices, left, otherLeft);
  const current = usedIn(kept).plus(own?.kullanilan ?? 0);
  // Use from before this year comes from two places that are added up: what the certificate
  // carries in and the ledger's records of earlier years. A use present in both would be deducted
  // twice.
  const earlier = certificate.carriedUse.plus(usedIn(uses.filter((use) => periodYear(use.period) < year)));
  // 2.000.000 spent at 30 % earns 600.000; with 100.000 carried in and 30.000 recorded for the
  // year before, 470.000 is left at the start. The result may fall below zero and is not clamped,
  // so that the warning can name the excess.
  const atStart = pool.value.plus(raised).minus(earlier).minus(lost);

  // After a transfer the remainder belongs to whoever took the certificate over, so nothing may be
  // carried forward here.
  const carried = certificate.transferred ? ZERO : atStart.minus(current);

  // Holds when other income ran into the remaining contribution under a right that does not lapse.
  // The figures then count as estimates, and `ESKI_HAK_SINIRI` is added to the warnings.
  const isEarnedLess = source === 'diger' && !right.lapses && own?.sinir === 'kalan_katki';
  const status = right.isSure && !isEarnedLess ? statusOf(corporateRate) : 'tahmini';
  // Each amount names what it rests on: the certificate, the rate, the typed base if there is one
  // and the records that were kept. Records replaced by a typed base are not listed.
  const sources: SourceRef[] = [
    certificateSource(certificate),
    parameterSource(corporateRate),
    ...(taxableBase ? [src('girdi', 'donem-matrahi', 'Girilen dönem matrahı', { amount: taxableBase })] : []),
    ...kept.map((use) =>
      src('kayit', use.id, `Katkı kullanımı ${use.certificateNo} · ${use.period}`, {
        amount: use.used,
        table: 'contribution_uses',
      }),
    ),
  ];
  // Earlier years count too, because their use lowers the amount at the start. The set keeps a
  // note shared by several records from appearing twice.
  const outdated = [
    ...new Set(
      [...kept, ...uses.filter((use) => periodYear(use.period) < year)].flatMap((use) => use.outdated ?? []),
    ),
  ];
  // Rounding happens here, on the way out; the sums above work with unrounded amounts, so rounding
  // differences do not pile up.
  const money = (amount: Decimal) =>
    settledFigure(figure(toMoney(amount), sources, { unit: 'para', status }), outdated.join(' '));
  // A record without its own reduced base gets one from its use: 60.000 ÷ 0,15 = 400.000. With a
  // difference of zero that division has no result, hence null and later a missing figure.
  const reducedBase = difference.isZero()
    ? null
    : topla(kept.map((use) => use.reducedBase ?? use.used.dividedBy(difference))).plus(own?.matrah ?? 0);
  // Records are treated as one slice with their average difference in rates, here 60.000 ÷ 400.000
  // = 0,15. The check for a positive base also prevents a division by zero.
  const recorded = reducedBase?.greaterThan(0)
    ? [{ tutar: reducedBase, fark: current.dividedBy(reducedBase) }]
    : [];
  const reducedRate = reducedRateOf(right, slices ?? recorded, certificate);
  // The first step recovers the earnings' rate by dividing backwards: 10 % ÷ (1 − 60 %) = 25 %. At
  // a discount of 100 % the divisor would be zero, so the corporate rate is shown directly. Notes
  // on outdated records lead the warnings because they bear on all the amounts.
  return {
    summary: {
      reducedRate: figure(toRatio(reducedRate), sources, { unit: 'yuzde', status: statusOf(corporateRate) }),
      earnedContribution: pool,
      remainingAtStart: money(atStart),
      currentUse: money(current),
      carryForward: money(carried),
      reducedBase: reducedBase
        ? money(reducedBase)
        : missing(
            'Belgedeki vergi indirim oranı sıfır olduğu için indirimli matrah yok.',
            sources,
            [],
            'para',
          ),
    },
    steps: [
      `İndirimli oran = ${yuzdeMetni(certificate.discountRate.equals(1) ? corporateRate.value : reducedRate.dividedBy(ONE.minus(certificate.discountRate)))} × (1 − ${yuzdeMetni(certificate.discountRate)}) = ${yuzdeMetni(reducedRate)}.`,
      ...(raise ? [`Yeniden değerleme: ${raise}`] : []),
      `Dönem başında kalan katkı = ${formatTRY(pool.value)}${raised.isZero() ? '' : ` + ${formatTRY(raised)} (yeniden değerleme)`} − ${formatTRY(earlier)}${lost.isZero() ? '' : ` − ${formatTRY(lost)} (kullanılmadığı için yanan)`} = ${formatTRY(atStart)}.`,
      taxableBase
        ? `Bu dönemde yararlanılan katkı = ${(slices ?? [])
            .filter(({ tutar }) => !tutar.isZero())
            .map(({ tutar, fark }) => `${formatTRY(tutar)} × ${yuzdeMetni(fark)}`)
            .join(' + ')}, kalan katkıyla sınırlı: ${formatTRY(own?.kullanilan ?? ZERO)}.`
        : `Bu dönemde yararlanılan katkı, defterdeki ${declared.length} kayıttan: ${formatTRY(current)}.`,
      certificate.transferred
        ? 'Devreden katkı yok: belge dönem içinde devredildi, kalanı devralan kullanır (KVK md. 32/A-7).'
        : `Devreden katkı = ${formatTRY(atStart)} − ${formatTRY(current)} = ${formatTRY(carried)}.`,
    ],
    warnings: [
      ...outdated,
      ...(right.higherRate && atStart.greaterThan(current) ? [right.higherRate] : []),
      ...(atStart.isNegative()
        ? [
            `Dönemden önce kullanılan katkı hak edileni ${formatTRY(atStart.negated())} aşıyor; harcamaları ve belgeye yazılan önceki kullanımı düzeltmeden beyannameye yazmayın.`,
          ]
        : []),
      ...(end ? [end.message] : []),
      ...warnings,
      ...(taxableBase && !special.uretim && !special.ihracat ? [GENEL_ORAN_NOTU] : []),
      ...(taxableBase || declared.some((use) => use.period === period)
        ? []
        : [
            `${periodLabel(period)} için defterde kayıt yok; tutarlar yılın önceki kayıtlarından alındı. Dönemin matrahı arttıysa onu yazın.`,
          ]),
      ...(taxableBase && kept.length
        ? [
            `Yazdığınız matrah “${CONTRIBUTION_SOURCE_LABELS[source]}” sayıldı; defterde öbür kaynaktan kullanılan ${formatTRY(usedIn(kept))} katkı da yukarıdaki tutarlardadır.`,
          ]
        : []),
      ...(isEarnedLess ? [ESKI_HAK_SINIRI] : []),
      ...(own?.kullanilamayan.greaterThan(0)
        ? [`Matrahın tamamı indirimli orana giremez; ${formatTRY(own.kullanilamayan)} katkı sınırı aşıyor.`]
        : []),
    ],
  };
}

/**
 * Sums up the spendings, derives the pool from them and hands it to `summaryOf`, whose result
 * fills the rows. A refusal is no exception: the guide comes back with the certificate's own lines
 * and the reason in place of the amounts.
 */
export function buildDeclarationGuide(
  input: GuideInput,
  parameters: IncentiveParameterSet,
): DeclarationGuide {
  const { certificate, spendings } = input;
  const { certificateNo, date, investment, contributionRate, discountRate } = certificate;
  const spent = summarizeSpendings(certificate, spendings);
  // `basis` tells whether the pool comes from real or planned spending; the explanation of the
  // earned contribution depends on it, since a planned amount does not belong in the return.
  const { pool, basis } = contributionPoolOf(
    { ...certificate, laterTaxBasis: certificate.laterSpending },
    spent,
  );
  const found = summaryOf(input, pool, parameters);
  // The reason reaches the reader twice: as the note of each missing figure and as the only
  // warning.
  const reason = typeof found === 'string' ? found : null;
  const { summary, steps, warnings } =
    typeof found === 'string' ? { summary: emptySummary(found), steps: [], warnings: [found] } : found;

  const ofCertificate = (value: Decimal, unit: 'para' | 'yuzde') =>
    figure(value, [certificateSource(certificate)], { unit });
  // The second half of the test is needed because `typeof null` is 'object'; without it a missing
  // date would be taken for a figure.
  const row = (field: string, value: Figure | string | null, explanation: string): GuideRow =>
    typeof value === 'object' && value
      ? { field, text: null, figure: value, explanation }
      : { field, text: value, figure: null, explanation };
  // The row of the earned contribution shows `pool` itself and not the summary's copy, so it keeps
  // its value when, say, no period is chosen. Warnings are made unique last, as the same sentence
  // can come from several of the sources above.
  return {
    computed: reason === null,
    tableName: GUIDE_TABLE_NAME,
    rows: [
      row('Teşvik belgesi numarası', certificateNo, 'Belgedeki numara.'),
      row('Belge tarihi', date && formatDateTR(date), 'Düzenleme tarihi; yoksa belgenin başlangıç tarihi.'),
      row('Toplam yatırım tutarı', ofCertificate(investment, 'para'), 'Belgedeki sabit yatırım tutarı.'),
      row('Yatırıma katkı oranı', ofCertificate(contributionRate, 'yuzde'), 'Belgedeki oran.'),
      row('Vergi indirim oranı', ofCertificate(discountRate, 'yuzde'), 'Belgedeki oran.'),
      row(
        'Gerçekleşen yatırım harcaması',
        spent.taxBasis,
        'Dönem sonuna kadar yapılan, vergi indirimine esas harcamaların toplamı.',
      ),
      row(
        'Hak edilen yatırıma katkı tutarı',
        pool,
        basis === 'planlanan'
          ? 'Harcama girilmediği için planlanan tutardan; beyannameye gerçekleşen harcamanın katkısı yazılır.'
          : 'Dönem sonuna kadar gerçekleşen harcama × yatırıma katkı oranı; belgedeki yatırım tutarını aşan kısım katkı doğurmaz.',
      ),
      row(
        'Dönem başında kalan katkı',
        summary.remainingAtStart,
        'Hak edilen katkıdan önceki yılların kullanımı ve kullanılmadığı için yanan katkı düşülür; yatırım tamamlandıysa kalan her yıl yeniden değerleme oranında artar.',
      ),
      row('Bu dönemde yararlanılan katkı', summary.currentUse, 'Yılbaşından dönem sonuna kadar.'),
      row(
        'Sonraki döneme devreden katkı',
        summary.carryForward,
        'Dönem başında kalan − bu dönemde yararlanılan.',
      ),
      row(
        'İndirimli orana tabi matrah',
        summary.reducedBase,
        'Yararlanılan katkı ÷ (kazancın oranı − indirimli oran).',
      ),
      row('Uygulanacak indirimli oran', summary.reducedRate, 'Genel oran × (1 − vergi indirim oranı).'),
    ],
    steps,
    warnings: [...new Set(warnings)],
    summary,
  };
}
