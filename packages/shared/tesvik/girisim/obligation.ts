/*
 * Works out how much a company had to invest for one fund year, how much of its payments counts
 * towards that, and what follows from a shortfall. The required amount comes from a manual entry
 * or from legal parameters, then each investment is tested and the counted sum is set against it.
 * The status drawn from that comparison steers the headline, the issues and the correction. Duties
 * of one company share a map of counted payments, which the calculation changes, so they must be
 * computed one after another with the same map, and their order decides which duty a payment
 * serves first.
 */
import { Decimal, decimalText, ZERO } from '../../money/decimal.ts';
import { type Figure, figure, missing } from '../../money/figure.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';
import type { ParameterSet } from '../../parametre/versions.ts';
import { formatDateTR } from '../../text/dates.ts';
import { formatPercent, formatTRY } from '../../text/display.ts';
import { identityKey } from '../../text/folding.ts';
import type { ParameterReading } from '../arge/parameters.ts';
import { type GirisIssue, issuesOf } from './issue.ts';
import {
  type Eligibility,
  GIRIS_VC_BASE_LABELS,
  type VcInstrument,
  type VcRegime,
  type VcStatus,
} from './obligation-values.ts';
import {
  GIRIS_YAKLASAN_GUN,
  girisDayDiff,
  girisMissingParamNote,
  legalFigure,
  readGirisParam,
} from './parameters.ts';

export interface VcInvestmentInput {
  id: string;
  label: string;
  instrument: VcInstrument;
  eligibility: Eligibility;
  commitmentMinor: number | null;
  paidMinor: number | null;
  /**
   * An ISO day as text; it is compared with the deadline and with today as a string, which works
   * only while all of them are written year first with leading zeros.
   */
  paidOn: string | null;
  marketValueMinor: number | null;
  /**
   * The part of the payment that serves this duty; null means the whole payment, while zero means
   * that none of it counts.
   */
  fulfilledMinor: number | null;
  fulfilledBasis: string | null;
  counterparty?: string | null;
  /** By it a payment is known again that stands under two duties. */
  evidenceRef?: string | null;
}

/** What payments have done for a company's duties so far; each fulfils but one. */
export type CountedPayments = Map<string, { label: string; minor: number }>;

/**
 * The document number identifies a payment where there is one; an empty one falls back to label
 * and counterparty. `JSON.stringify` keeps the border between those two and writes a missing
 * counterparty as null, so undefined and null give the same key. Day and amount are part of the
 * key, so both halves of a split payment must state the full amount to be recognised as one.
 */
const paymentKey = ({ evidenceRef, label, counterparty, paidOn, paidMinor }: VcInvestmentInput): string =>
  identityKey(evidenceRef || JSON.stringify([label, counterparty]), paidOn ?? '', String(paidMinor));

export interface VcObligationInput {
  label: string;
  regime: VcRegime;
  incomeYear: number;
  declarationYear: number | null;
  fundYear: number;
  sourceAmountMinor: number | null;
  investDeadline: string | null;
  /**
   * Anything but null takes precedence over the parameters, zero included, which then means a duty
   * known to be nil.
   */
  requiredManualMinor: number | null;
  requiredManualBasis: string | null;
  investments: readonly VcInvestmentInput[];
}

export interface VcObligationResult {
  status: VcStatus;
  headline: string;
  asOf: string;
  deadline: string;
  /**
   * True when no deadline was entered and the end of the fund year stands in for it.
   */
  deadlineDerived: boolean;
  required: Figure;
  requiredOrigin: string | null;
  /** In lira, as decimal text. */
  threshold: string | null;
  counted: Figure;
  /**
   * Promised but not yet paid; it is shown beside the counted sum and never reduces the shortfall.
   */
  committedOnly: Figure;
  shortfall: Figure;
  correctionBase: Figure;
  correctionNote: string;
  steps: string[];
  rows: { id: string; counted: boolean; reason: string }[];
  issues: GirisIssue[];
  params: ParameterReading[];
}

/**
 * A zero amount is the mark of a row that doesn't count; the caller tests for it and derives the
 * `counted` flag from it.
 */
interface Counted {
  id: string;
  amount: Decimal;
  reason: string;
}

/** A promise and a market value are no payment; neither is a payment after the deadline. */
function countInvestment(
  investment: VcInvestmentInput,
  deadline: string,
  today: string,
  before: ReturnType<CountedPayments['get']>,
): Counted {
  const { id, eligibility, paidMinor, paidOn, fulfilledMinor } = investment;
  const no = (reason: string): Counted => ({ id, amount: ZERO, reason });
  // The tests run from the investment's eligibility to its dates, and the first that fails gives
  // the only reason shown for the row.
  if (eligibility === 'uygun_degil') return no('Yatırım uygun bulunmadığı için sayılmadı.');
  if (eligibility === 'dogrulanmali') return no('Uygunluğu doğrulanmadığı için sayılmadı.');
  if (!paidMinor) return no('Ödeme yazılmadı; taahhüt ve piyasa değeri yatırım sayılmaz.');
  if (!paidOn) return no('Ödeme tarihi yazılmadığı için sayılmadı.');
  // A payment on the deadline itself still counts. This test precedes the one for today, so a
  // future payment beyond the deadline is reported as late, not as still to come.
  if (paidOn > deadline) return no('Son yatırım tarihinden sonra ödendiği için sayılmadı.');
  if (paidOn > today) return no('Ödeme tarihi henüz gelmedi.');
  // Without a document, two payments may only look alike.
  const left = paidMinor - (investment.evidenceRef && before ? before.minor : 0);
  // For a documented payment of 100 of which an earlier row counted 60, 40 are left here; once 100
  // are counted, nothing is.
  if (left <= 0)
    return no(
      `Aynı belgeli ödeme "${before?.label}" kaydında sayıldı. Bölündüyse iki satıra da ödemenin tamamını ve yükümlülüğe sayılan payını yazın.`,
    );
  // The smaller of what is left and what the document assigns to this duty: with 40 left and 70
  // assigned, 40 count.
  const amount = minorToDecimal(Math.min(left, fulfilledMinor ?? paidMinor));
  return {
    id,
    amount,
    reason:
      fulfilledMinor !== null && fulfilledMinor < paidMinor
        ? `Ödemenin belgede yükümlülüğe sayılan ${formatTRY(amount)} kısmı sayıldı.`
        : `Ödenen ${formatTRY(amount)} sayıldı.`,
  };
}

type Required = Pick<VcObligationResult, 'required' | 'requiredOrigin' | 'threshold' | 'params' | 'steps'>;

/**
 * Tries the manual amount first, then the parameters as they stood on `lawDay`. Whatever is
 * lacking yields a missing figure with its reason rather than zero, because zero would read as "no
 * duty".
 */
function requiredOf(obligation: VcObligationInput, set: ParameterSet, lawDay: string): Required {
  const { sourceAmountMinor, requiredManualMinor, requiredManualBasis, regime } = obligation;
  const none = { requiredOrigin: null, threshold: null, params: [], steps: [] };
  if (requiredManualMinor !== null) {
    const required = minorToDecimal(requiredManualMinor);
    const basis = requiredManualBasis ? ` (${requiredManualBasis})` : '';
    return {
      ...none,
      required: figure(required, [], { unit: 'para' }),
      requiredOrigin: 'Beyan hesabından elle yazıldı',
      steps: [`Yükümlülük tutarı elle yazıldı: ${formatTRY(required)}${basis}.`],
    };
  }
  if (sourceAmountMinor === null) {
    const base = GIRIS_VC_BASE_LABELS[regime].toLocaleLowerCase('tr');
    return {
      ...none,
      required: missing(
        `Yükümlülük hesaplanamadı: ${base} yazılmamış. Bilinmeyen tutar sıfır sayılmaz.`,
        [],
        [base],
        'para',
      ),
    };
  }
  // The order of the names must match the destructuring below, which tells the three values apart
  // by position alone.
  const params = (['vcThreshold', 'vcRate', 'vcCap'] as const).map((name) =>
    readGirisParam(set, name, lawDay),
  );
  const [threshold, rate, cap] = params.map(({ value }) => value);
  // One unread parameter is enough to stop. The readings are still returned, so the result can
  // show which were looked up.
  if (!threshold || !rate || !cap) {
    const unread = params.filter(({ value }) => !value);
    const notes = unread.map((reading) => girisMissingParamNote(reading, lawDay)).join(' ');
    return {
      ...none,
      params,
      required: missing(
        notes,
        [],
        unread.map(({ code }) => code),
        'para',
      ),
    };
  }
  const source = minorToDecimal(sourceAmountMinor);
  const shared = { requiredOrigin: 'Parametreden hesaplandı', threshold: decimalText(threshold), params };
  // The comparison is strict: a source exactly equal to the threshold already creates the duty.
  if (source.lessThan(threshold))
    return {
      ...shared,
      required: legalFigure(0, params),
      steps: [
        `Kaynak tutar ${formatTRY(source)}, yükümlülüğün başladığı ${formatTRY(threshold)} tutarın altında.`,
      ],
    };
  // The product passes through minor units before the cap is applied. With a source of 1,000,000,
  // a rate of 0.02 and a cap of 15,000, the share is 20,000 and the duty 15,000, and the step
  // about the cap is added.
  const share = minorToDecimal(decimalToMinor(source.times(rate)));
  const required = Decimal.min(share, cap);
  return {
    ...shared,
    required: legalFigure(required, params),
    steps: [
      `Kaynak tutar ${formatTRY(source)}, yükümlülüğün başladığı ${formatTRY(threshold)} tutara ulaşıyor.`,
      `Yükümlülük: ${formatTRY(source)} × ${formatPercent(rate)} = ${formatTRY(share)}.`,
      ...(share.greaterThan(cap) ? [`Yıllık üst sınır uygulandı: ${formatTRY(cap)}.`] : []),
    ],
  };
}

/** What the law takes back when the money isn't invested in time: a share of the benefit, not of the shortfall. */
function correctionOf({ sourceAmountMinor, regime }: VcObligationInput, set: ParameterSet, lawDay: string) {
  const rate = readGirisParam(set, 'vcCorrection', lawDay);
  // If both the rate and the source amount are lacking, the missing rate is the one reported.
  if (!rate.value || sourceAmountMinor === null) {
    const reason = rate.value
      ? `${GIRIS_VC_BASE_LABELS[regime]} yazılmadığı için düzeltme matrahı hesaplanamadı.`
      : girisMissingParamNote(rate, lawDay);
    return {
      rate,
      base: missing(reason, [rate.source], [rate.value ? 'kaynak tutar' : rate.code], 'para'),
      text: reason,
    };
  }
  const source = minorToDecimal(sourceAmountMinor);
  // With a source of 1,000,000 and a rate of 0.2 the base is 200,000, whether 1 lira is lacking or
  // the whole duty.
  const base = source.times(rate.value);
  return {
    rate,
    base: legalFigure(base, [rate]),
    text: `Düzeltme matrahı: ${formatTRY(source)} × ${formatPercent(rate.value)} = ${formatTRY(base)}.`,
  };
}

const statusOf = (required: Decimal | null, shortfall: Decimal, inTime: boolean): VcStatus => {
  // Only null gets caught here: a Decimal of zero is an object and therefore truthy, so a nil duty
  // reaches the next test. That order keeps an unknown duty from passing as fulfilled.
  if (!required) return 'hesaplanamiyor';
  if (required.isZero()) return 'yukumluluk_yok';
  if (shortfall.isZero()) return 'tamamlandi';
  return inTime ? 'bekliyor' : 'eksik_yerine_getirildi';
};

export function computeVcObligation(
  obligation: VcObligationInput,
  set: ParameterSet,
  today: string,
  payments: CountedPayments = new Map(),
): VcObligationResult {
  const { fundYear, investments, label } = obligation;
  // Serves both as the default deadline and as the day whose law applies. An entered deadline
  // moves only the former; parameters are still read for the end of the fund year.
  const yearEnd = `${fundYear}-12-31`;
  const deadline = obligation.investDeadline ?? yearEnd;
  const { required, requiredOrigin, threshold, steps, params } = requiredOf(obligation, set, yearEnd);

  const alike = new Set<string>();
  const rows = investments.map((investment) => {
    const key = paymentKey(investment);
    // Must be read before this row is written to the map, or the payment would find itself there
    // and seem to be counted already.
    const before = payments.get(key);
    const row = countInvestment(investment, deadline, today, before);
    // A rejected row leaves no trace in the map, so a payment too late for this duty can still
    // count in full for another.
    if (row.amount.isZero()) return row;
    // Without a document number the payment counts in full even if it resembles another, so it is
    // only noted for the warning below.
    if (before && !investment.evidenceRef) alike.add(`"${investment.label}" (${before.label})`);
    // Adds to what earlier rows counted, so a third part of the same payment sees the total of the
    // first two; the label is that of the duty that counted it last.
    payments.set(key, { label, minor: (before?.minor ?? 0) + decimalToMinor(row.amount) });
    return row;
  });
  const counted = rows.reduce((sum, { amount }) => sum.plus(amount), ZERO);
  // Clamped for each investment, so an overpaid one can't hide another's open promise: 100
  // promised and 30 paid leave 70, 50 promised and 80 paid leave 0, together 70.
  const promised = investments.reduce(
    (sum, { commitmentMinor, paidMinor }) => sum + Math.max((commitmentMinor ?? 0) - (paidMinor ?? 0), 0),
    0,
  );
  // An unknown duty is treated as zero only for this subtraction; the status and the returned
  // shortfall both go by `required.value`, so the zero isn't shown. Overpayment also ends at zero.
  const shortfall = Decimal.max((required.value ?? ZERO).minus(counted), ZERO);
  const status = statusOf(required.value, shortfall, today <= deadline);
  const short = status === 'eksik_yerine_getirildi';
  // Read while the duty is still pending too, so that the note can say what is at stake if the
  // money isn't invested.
  const correction = short || status === 'bekliyor' ? correctionOf(obligation, set, yearEnd) : null;

  const { issues, add } = issuesOf(label);
  const day = formatDateTR(deadline);
  // If the distance can't be determined it becomes 0, which falls under the near limit and makes a
  // pending duty critical rather than quiet.
  const left = girisDayDiff(today, deadline) ?? 0;
  if (status === 'hesaplanamiyor')
    add('hesaplanamiyor', 'uyari', required.note ?? 'yükümlülük hesaplanamadı.');
  if (short)
    add(
      'eksik_yatirim',
      'kritik',
      `${day} tarihine kadar ${formatTRY(shortfall)} eksik yatırılmış. ${correction?.text ?? ''}`.trim(),
    );
  if (status === 'bekliyor')
    add(
      left <= GIRIS_YAKLASAN_GUN ? 'yatirim_yaklasti' : 'yatirim_bekliyor',
      left <= GIRIS_YAKLASAN_GUN ? 'kritik' : 'uyari',
      `${day} tarihine kadar ${formatTRY(shortfall)} daha yatırılmalı.`,
    );
  if (obligation.requiredManualMinor !== null && !obligation.requiredManualBasis)
    add('elle_dayanak', 'uyari', 'yükümlülük tutarı elle yazılmış, ancak dayanağı yazılmamış.');
  if (obligation.declarationYear !== null && obligation.declarationYear < obligation.incomeYear)
    add('beyan_yili', 'uyari', 'beyan yılı kazanç yılından önce; yılları kontrol edin.');
  // The `else` also covers a declaration year that equals the fund year, so 'fon_yili' is raised
  // at most once.
  if (obligation.declarationYear !== null && fundYear !== obligation.declarationYear)
    add(
      'fon_yili',
      'uyari',
      'fon ayırma yılı beyan yılından farklı; geçici hesap, yıllık beyannamenin verildiği yıl oluşur. Yılları kontrol edin.',
    );
  else if (fundYear < obligation.incomeYear)
    add('fon_yili', 'uyari', 'fon ayırma yılı kazanç yılından önce; yılları kontrol edin.');
  if (alike.size)
    add(
      'odeme_tekrari',
      'uyari',
      `aynı gün ve tutardaki ödeme başka bir satırda da sayılıyor: ${[...alike].join(', ')}. Tek ödeme iki yükümlülüğü karşılamaz; ayrı ödemelerse belge numaralarını yazın.`,
    );
  const doubtful = investments.filter(({ eligibility }) => eligibility === 'dogrulanmali').length;
  const undated = investments.filter(({ paidMinor, paidOn }) => paidMinor && !paidOn).length;
  // Once the duty is met, an unverified investment can't change the outcome, so no warning is
  // given.
  if (doubtful && shortfall.greaterThan(0))
    add('uygunluk_acik', 'uyari', `${doubtful} yatırımın uygunluğu doğrulanmadığı için sayılmadı.`);
  // Goes by the rows already assessed, so a payment that was rejected for another reason isn't
  // reported as early.
  const early = investments.filter(({ id, paidOn }) =>
    rows.some((row) => row.id === id && !row.amount.isZero() && (paidOn ?? '') < `${fundYear}-01-01`),
  ).length;
  if (early)
    add(
      'erken_odeme',
      'uyari',
      `${early} ödeme fon ayırma yılından önce yapılmış; yükümlülüğe sayılıp sayılmadığını teyit edin.`,
    );

  // All texts are built whatever the status, so they are also formatted with values from other
  // cases, such as a null `required.value`; only the one for the status is used.
  const headlines: Readonly<Record<VcStatus, string>> = {
    hesaplanamiyor: required.note ?? 'Yükümlülük hesaplanamıyor.',
    yukumluluk_yok: 'Bu yıl için yatırım yükümlülüğü doğmuyor.',
    tamamlandi: `${formatTRY(required.value)} yükümlülüğün tamamı yatırılmış.`,
    bekliyor: `${day} tarihine kadar ${formatTRY(shortfall)} daha yatırılmalı.`,
    eksik_yerine_getirildi: `${formatTRY(shortfall)} eksik yatırılmış; vergi düzeltmesi gerekebilir.`,
  };
  // What isn't counted yet may still count.
  const open = [
    doubtful && `${doubtful} yatırımın uygunluğu doğrulanmadı`,
    undated && `${undated} ödemenin günü girilmedi`,
  ].filter(Boolean);
  const openNote = open.length ? `${open.join(', ')}; sayılan yatırım daha yüksek olabilir.` : undefined;
  // More counted investment can only reduce a shortfall that exists; at zero the open points leave
  // it certain.
  const mayShrink = openNote !== undefined && shortfall.greaterThan(0);
  const asked = [
    alike.size && 'aynı gün ve tutarda bir ödeme başka satırda da sayıldı',
    early && `${early} ödeme fon ayırma yılından önce yapıldı`,
  ].filter(Boolean);
  // The opposite doubt: counted payments may fall away, which can open a shortfall even where
  // there is none now. It therefore applies without looking at the amount.
  const askedNote = asked.length ? `${asked.join(', ')}; sayılan yatırım daha düşük olabilir.` : undefined;
  // Only a certain figure is lowered to an estimate; any other status of the required amount is
  // passed on as it is.
  const certainty = {
    unit: 'para',
    status: (mayShrink || askedNote) && required.status === 'kesin' ? 'tahmini' : required.status,
    note: [required.note, mayShrink && openNote, askedNote].filter(Boolean).join(' ') || undefined,
  } as const;
  return {
    status,
    headline: headlines[status],
    asOf: today,
    deadline,
    deadlineDerived: !obligation.investDeadline,
    required,
    requiredOrigin,
    threshold,
    counted: figure(counted, [], {
      unit: 'para',
      note: [openNote, askedNote].filter(Boolean).join(' ') || undefined,
      status: openNote || askedNote ? 'tahmini' : 'kesin',
    }),
    committedOnly: figure(minorToDecimal(promised), [], { unit: 'para' }),
    shortfall: required.value ? figure(shortfall, required.sources, certainty) : required,
    ...correctionFields(),
    steps: [
      ...steps,
      ...(required.value ? [`Sayılan yatırım ${formatTRY(counted)}; eksik ${formatTRY(shortfall)}.`] : []),
    ],
    rows: rows.map(({ id, amount, reason }) => ({ id, counted: !amount.isZero(), reason })),
    issues,
    params: correction ? [...params, correction.rate] : params,
  };

  // Being a function declaration, it is available to the `return` above it. An actual shortfall
  // shows the computed base; an unknown duty passes on its missing figure; a pending duty has a
  // base of zero for today and tells the possible correction in the note only.
  function correctionFields(): Pick<VcObligationResult, 'correctionBase' | 'correctionNote'> {
    if (short && correction) return { correctionBase: correction.base, correctionNote: correction.text };
    if (!required.value)
      return {
        correctionBase: required,
        correctionNote: 'Yükümlülük hesaplanmadan düzeltme gerekip gerekmediği söylenemez.',
      };
    return {
      correctionBase: figure(0, [], { unit: 'para', note: 'Bugün için düzeltme gerekmiyor.' }),
      correctionNote: correction ? `Eksik kalırsa — ${correction.text}` : 'Düzeltme gerekmiyor.',
    };
  }
}
