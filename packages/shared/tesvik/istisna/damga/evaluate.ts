/*
 * Works out the stamp duty on one paper and what an exemption takes off it. evaluateDamgaInput
 * turns the entered amounts into lira and hands them to evaluateDamga, which computes the duty by
 * the fixed or the proportional method, judges the basis apart from it, and only then joins the
 * two. A single ParameterReader and a single list of steps pass through the calculation: the
 * reader gathers which parameters were used or missing, and the steps appear in the order in which
 * they were pushed. The summary must therefore be taken after the last lookup. A value that cannot
 * be computed stays null with a note and is not replaced by zero.
 */
import { missingMoney, moneyFigure } from '../../../bordro/calculation.ts';
import { D, type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { minorToLira } from '../../../money/minor.ts';
import { type SourceRef, src } from '../../../money/source-ref.ts';
import { ParameterReader } from '../../../parametre/reader.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { BILGI_BEKLENIYOR, formatMoney, formatRatio } from '../../../text/display.ts';
import { lastKnownCap } from '../../../vergi/damga/known-cap.ts';
import { damgaKagidiOf } from '../../../vergi/damga/papers.ts';
import { type Belki, carpim, enAz, fark, sifirAlti } from '../../../vergi/hesap/arithmetic.ts';
import { tlMetni, yuzdeMetni } from '../../../vergi/hesap/texts.ts';
import { DAMGA_KODLARI, damgaKodu } from '../../../vergi/parameter-codes.ts';
import { figuresToDto } from '../../../wire/figure-dto.ts';
import { DAMGA_DOC_LABELS, DAMGA_EXEMPTION_BASES } from '../../veri/stamp-duty-kinds.ts';
import { ISTISNA_KODLARI } from '../catalogue.ts';
import type { ResultStatus } from '../kdv/result.ts';
import { endOfLaw } from '../term.ts';
import { DAMGA_BASIS_DEFS, DAMGA_PAPER_OF, isMaktu } from './bases.ts';
import type { DamgaInputDto } from './input.ts';
import type { DamgaResult, DamgaResultDto, DamgaVerdict } from './result.ts';

/** One paper, its amounts in whole units. */
export interface DamgaInput extends Omit<DamgaInputDto, 'amountMinor' | 'feeMinor' | 'fxRate'> {
  /**
   * In the paper's own currency; null while not entered. A Decimal is an object and truthy even at
   * zero, so the plain truth tests on these fields ask whether a value is there, not whether it is
   * above zero.
   */
  amount: Decimal | null;
  /**
   * Reported beside the duty and never part of its calculation.
   */
  fee: Decimal | null;
  /**
   * Lira for one unit of the currency. Not needed for a paper in TRY.
   */
  fxRate: Decimal | null;
}

/**
 * What `judge` found about the basis, without any amounts. The verdict alone does not tell a basis
 * that is ruled out from one with open questions, since both are 'dogrulanmali'; `possible` does.
 */
interface Judgement {
  verdict: DamgaVerdict;
  /** Nothing that was answered rules the exemption out. */
  possible: boolean;
  conditions: DamgaResult['conditions'];
  messages: string[];
}

/**
 * Sorts the findings in two: what rules the exemption out and what is still unknown. It is
 * confirmed only when both lists are empty. With 'ilgi' answered 'hayir' the verdict is
 * 'dogrulanmali' and `possible` false; with only the evidence lacking the verdict is the same, but
 * `possible` is true.
 */
function judge(
  { docKind, basis, date, answers, evidence, otherNote }: DamgaInput,
  reader: ParameterReader,
): Judgement {
  const { label, docs, conditions: asked, law } = DAMGA_BASIS_DEFS[basis];
  const ended = law ? endOfLaw(reader, law, date) : null;
  // Goes by the conditions of the basis, not by the answers: one without an answer is open, and an
  // answer left from another basis has no effect.
  const conditions = asked.map((condition) => ({
    ...condition,
    answer: answers[condition.key] ?? ('bilinmiyor' as const),
  }));
  // Must come before the lists: 'yok' has no conditions, so it would otherwise pass as a confirmed
  // exemption when the evidence is 'evet', and as an unverified one when it is not.
  if (basis === 'yok')
    return {
      verdict: 'istenmedi',
      possible: false,
      conditions,
      messages: ['Bu kâğıt için istisna istenmedi.'],
    };
  // Facts that no further evidence can mend: the law has ended, the document is of another kind,
  // or a condition is answered with 'hayir'.
  const barred = [
    ...(ended ? [`Seçilen dayanak ${formatDateTR(ended)} tarihinde sona erdi: ${label}.`] : []),
    ...(docs.includes(docKind) ? [] : [`Seçilen dayanak bu belge türünü kapsamaz: ${label}.`]),
    ...conditions
      .filter(({ answer }) => answer === 'hayir')
      .map((known) => `Koşul sağlanmıyor: ${known.label}.`),
  ];
  // Questions that could still be settled in the user's favour. 'diger' also needs its wording,
  // because there is no text of a law here to stand for it.
  const open = [
    ...conditions
      .filter(({ answer }) => answer === 'bilinmiyor')
      .map((known) => `Koşul doğrulanmadı: ${known.label}.`),
    ...(basis === 'diger' && !otherNote ? ['İstisnanın dayanağı yazılmadı.'] : []),
    ...(evidence === 'evet' ? [] : ['İstisnanın kanıtı elde değil; vergi tam hesaplandı.']),
  ];
  const confirmed = !barred.length && !open.length;
  return {
    verdict: confirmed ? 'dogrulandi' : 'dogrulanmali',
    possible: !barred.length,
    conditions,
    messages: confirmed
      ? ['Dayanağın koşulları ve kanıtı doğrulandı; istisna uygulandı.']
      : [...barred, ...open],
  };
}

/**
 * What both methods of calculation return, worked out as if the exemption were confirmed. Whether
 * it is applied is decided later, in evaluateDamga.
 */
interface Duty {
  before: Decimal | null;
  /** What a confirmed exemption takes away. */
  exempt: Decimal | null;
  /** Nothing of the duty remains then, however high the year's cap is. */
  isWhollyExempt: boolean;
  rate: Figure;
  azamiApplied: boolean;
  /**
   * Null where no limit applies; a figure without a value where one applies but cannot be
   * computed. The two must not be mixed up.
   */
  wageCap: Figure | null;
}

/**
 * The input with all that the steps of the calculation share. `steps` is changed in place by the
 * functions that receive it.
 */
interface Paper extends DamgaInput {
  reader: ParameterReader;
  set: ParameterSet;
  steps: string[];
  rateCode: string;
  source: SourceRef;
  /**
   * The amount in lira, null while the amount or a needed rate is missing.
   */
  base: Decimal | null;
}

const lacking = (code: string, date: string) =>
  `${code} parametresinin ${formatDateTR(date)} tarihinde geçerli sürümü defterde yok.`;

/**
 * The amount on the paper plays no part: the tariff is multiplied by the copies, as in 1.605,80 ×
 * 2 = 3.211,60. The whole duty is exemptible. If the tariff is missing, `before` and `exempt` are
 * null although `isWhollyExempt` is true, which is why evaluateDamga also looks at the exempt
 * value.
 */
function fixedDuty({ reader, rateCode, date, copies, steps, source }: Paper): Duty {
  const tariff = reader.decimal(rateCode, date);
  const before = carpim(tariff, D(copies));
  steps.push(`Maktu vergi her nüsha için ayrı alınır: ${tlMetni(tariff)} × ${copies} = ${tlMetni(before)}.`);
  return {
    before,
    exempt: before,
    isWhollyExempt: true,
    rate: tariff ? moneyFigure(tariff, [source]) : missingMoney(lacking(rateCode, date), [rateCode]),
    azamiApplied: false,
    wageCap: null,
  };
}

interface WageLimits {
  /** Free of duty for every employee. */
  minimum: Belki;
  /** The wage up to which an exemption reaches; none before there was a limit. */
  cap: Figure | null;
}

/**
 * Has three outcomes: no limit for other papers or for wages from before there was one, a limit in
 * lira, or a limit that is due but cannot be computed.
 */
function wageLimits({ docKind, reader, date, steps }: Paper): WageLimits {
  // A minimum of zero lets contracts go through the same formula as wages.
  if (docKind !== 'ucret_kagidi') return { minimum: ZERO, cap: null };
  const minimum = reader.decimal(DAMGA_KODLARI.asgariUcretBrut, date);
  const versions = reader.versionsBetween(ISTISNA_KODLARI.ucret_tavan_kati, '', '9999');
  // Dates are compared as text, which works for year-month-day. An empty list is no proof that
  // there was no limit, so it goes on and ends as missing. Returning here also keeps the limit
  // from being looked up, and reported missing, for a day on which none was in force.
  if (versions.length && versions.every(({ validFrom }) => validFrom > date)) return { minimum, cap: null };
  const times = reader.decimal(ISTISNA_KODLARI.ucret_tavan_kati, date);
  // For 2026: 33.030 × 40 = 1.321.200 TL.
  const cap = carpim(minimum, times);
  steps.push(
    `İstisnada ücret sınırı: ${tlMetni(minimum)} × ${times ? formatRatio(times, 0) : BILGI_BEKLENIYOR} = ${tlMetni(cap)}.`,
  );
  const codes = [DAMGA_KODLARI.asgariUcretBrut, ISTISNA_KODLARI.ucret_tavan_kati];
  return {
    minimum,
    cap: cap
      ? moneyFigure(
          cap,
          codes.map((code) => reader.source(code, date)),
        )
      : missingMoney('Ücret sınırı hesaplanamadı: asgari ücret ya da katı defterde yok.', codes),
  };
}

/**
 * Computes the duty on the full base, holds it to the year's maximum, then computes the exempt
 * part with the same formula on the part of the wage within the limit. Copies do not multiply it.
 */
function proportionalDuty(paper: Paper): Duty {
  const { reader, set, rateCode, date, copies, steps, source, base } = paper;
  const rate = reader.decimal(rateCode, date);
  const { minimum, cap } = wageLimits(paper);
  // Used for the full base and for the exempt part, so the minimum wage comes off both. It cancels
  // out in their difference, and what stays taxed is the wage above the limit: 100.000 × 0,759 % =
  // 759.
  const dutyOn = (amount: Belki) => carpim(sifirAlti(fark(amount, minimum)), rate);
  const computed = dutyOn(base);
  // For a year whose maximum is not in the ledger yet, the last known one serves while the
  // computed duty leaves no doubt: 948 TL in 2027 is certain. Otherwise the reader is asked, which
  // also records the maximum as missing.
  const most = lastKnownCap(set, date, computed) ?? reader.decimal(DAMGA_KODLARI.azamiTutar, date);
  const before = enAz(computed, most);
  // Strictly greater, so a duty that just equals the maximum is not shown as cut down.
  const azamiApplied = Boolean(before && computed?.greaterThan(before));
  // Also true when the minimum wage is unknown, so the step still shows what is lacking. It is
  // left out for contracts, whose minimum is zero.
  if (!minimum?.isZero())
    steps.push(
      `Asgari ücrete isabet eden kısım istisnadır: ${tlMetni(base)} − ${tlMetni(minimum)} = ${tlMetni(sifirAlti(fark(base, minimum)))}.`,
    );
  steps.push(
    `Vergi = ${tlMetni(sifirAlti(fark(base, minimum)))} × ${yuzdeMetni(rate)} = ${tlMetni(computed)}.`,
  );
  if (azamiApplied) steps.push(`Bir kâğıttan alınacak vergi azami tutarı aşamaz: ${tlMetni(most)}.`);
  if (copies > 1) steps.push(`Nispi vergi ${copies} nüshadan yalnız biri için alınır.`);
  // Tests whether there is a limit, not whether it has a value. A limit that could not be computed
  // makes the exempt part null; testing its value would exempt the whole wage instead.
  const exempt = dutyOn(cap ? enAz(base, cap.value) : base);
  // The exempt part may not exceed the maximum either. `isWhollyExempt` compares the amounts from
  // before that cut: after it, a wage with a taxed part could look wholly exempt because both
  // sides had been cut to the same maximum.
  return {
    before,
    exempt: most ? enAz(exempt, most) : exempt,
    isWhollyExempt: Boolean(exempt && computed && exempt.greaterThanOrEqualTo(computed)),
    rate: rate
      ? figure(rate, [source], { unit: 'yuzde' })
      : missing(lacking(rateCode, date), [], [rateCode], 'yuzde'),
    azamiApplied,
    wageCap: cap,
  };
}

/**
 * Gives the base with its sources, or the reason why there is none. A fixed duty comes first and
 * is marked `notCalculable`, so an amount that is not needed is not asked for.
 */
function baseFigure({ docKind, currency, amount, fxRate, fxSource, base }: Paper): Figure {
  if (isMaktu(docKind))
    return { ...missingMoney('Maktu vergi kâğıttaki bedele bağlı değildir.'), notCalculable: true };
  if (base)
    return moneyFigure(base, [
      src('girdi', 'amount', `Kâğıttaki bedel: ${formatMoney(amount, currency)}`),
      ...(currency === 'TRY' ? [] : [src('girdi', 'fxRate', `Kur: ${fxRate} ${fxSource ?? ''}`.trim())]),
    ]);
  // An amount without a base can only be in a foreign currency, since a TRY amount is its own
  // base. So the rate is what is missing.
  return amount
    ? missingMoney(`${currency} için TL kuru girilmedi.`, ['kur'])
    : missingMoney('Kâğıttaki bedel girilmedi.', ['bedel']);
}

function fxNoteOf({ docKind, currency, amount, fxRate, fxSource, fxDate, base }: Paper): string | null {
  if (currency === 'TRY' || isMaktu(docKind)) return null;
  if (!amount || !fxRate) return `${currency} tutar TL'ye çevrilemedi: bedel ya da kur eksik.`;
  const origin = [fxSource, fxDate && formatDateTR(fxDate)].filter(Boolean).join(', ') || 'kaynağı yazılmadı';
  // The rate keeps as many decimals as it was entered with, so the line can be checked by hand.
  return `${formatMoney(amount, currency)} × ${formatRatio(fxRate, fxRate.decimalPlaces())} = ${tlMetni(base)} (${origin}).`;
}

/**
 * Chooses words only. 'istenmedi' needs no case in the second half, because 'yok', the one basis
 * with that verdict, does not cover the fee.
 */
function feeNoteOf(coversFee: boolean, verdict: DamgaVerdict): string {
  if (!coversFee)
    return verdict === 'istenmedi'
      ? 'Harç damga vergisinden ayrı değerlendirilir; istisna istenmedi.'
      : 'Seçilen dayanak harcı kapsamaz; harç ayrıca ödenir.';
  return verdict === 'dogrulandi'
    ? 'Dayanak harcı da kapsar; doğrulanan istisna harca da uygulanır.'
    : 'Dayanak harcı da kapsar, ancak doğrulanmadı; harcı ödenecek sayın.';
}

function warningsOf({ fxDate, date, currency, docKind }: DamgaInput, unverified: boolean): string[] {
  return [
    ...(currency !== 'TRY' && !isMaktu(docKind) && fxDate && fxDate !== date
      ? ['Kur tarihi belge tarihinden farklı; belge günündeki kuru kontrol edin.']
      : []),
    ...(unverified
      ? ['Kullanılan yasal değerlerden en az biri onaylanmadı; Parametreler defterinden kontrol edin.']
      : []),
  ];
}

/**
 * A missing tax outweighs the verdict: a confirmed exemption with payable duty 0 is still 'eksik'
 * if the duty before it is unknown. 'kismi' is for open questions that could change the result. A
 * basis that is ruled out gives 'kesin', since full duty is then the settled answer.
 */
function statusOf(
  { verdict, possible }: Judgement,
  taxes: Pick<DamgaResult, 'taxBeforeExemption' | 'exemptTax' | 'taxPayable'>,
): ResultStatus {
  if (Object.values(taxes).some(({ value }) => !value)) return 'eksik';
  return verdict === 'dogrulanmali' && possible ? 'kismi' : 'kesin';
}

/** The duty on one paper. An exemption counts only when its basis and its evidence are confirmed. */
export function evaluateDamga(input: DamgaInput, set: ParameterSet): DamgaResult {
  const { docKind, basis, date, currency, amount, fxRate, fee } = input;
  const { paper: kod, note: paperNote } = DAMGA_PAPER_OF[docKind];
  const def = DAMGA_BASIS_DEFS[basis];
  // One reader for the whole paper, as its lookups make up the summary. A second one would lose
  // part of the missing or unapproved parameters.
  const reader = new ParameterReader(set);
  const rateCode = damgaKodu(kod);
  const source = reader.source(rateCode, date);
  // Lira needs no rate. For another currency a missing amount or rate leaves the base null, and
  // the duty of a proportional paper with it.
  const inLira = currency === 'TRY' ? amount : amount && fxRate && toMoney(amount.times(fxRate));
  const paper: Paper = { ...input, reader, set, steps: [], rateCode, source, base: inLira };
  const duty = isMaktu(docKind) ? fixedDuty(paper) : proportionalDuty(paper);
  const judgement = judge(input, reader);
  const { verdict, possible, conditions, messages } = judgement;

  // Must be called after the duty and the judgement, because the missing codes it attaches are
  // those that the reader has met so far.
  const known = (value: Decimal | null, note: string) =>
    value ? moneyFigure(value, [source]) : missingMoney(note, reader.missingCodes());
  // What would be exempt if the open questions were settled: zero when the basis is ruled out.
  // With 948 TL of duty and no evidence at hand this is 948, while `exemptTax` is 0; so 948 is
  // payable now and `taxIfExempt` is 0.
  const exemptible = possible
    ? known(duty.exempt, 'İstisna kapsamındaki vergi hesaplanamadı: bedel, ücret sınırı ya da oran eksik.')
    : moneyFigure(ZERO, []);
  const exemptTax = verdict === 'dogrulandi' ? exemptible : moneyFigure(ZERO, []);
  // Serves the duty as it stands and as it would be. A wholly exempt paper owes zero even if the
  // year's maximum, and so the duty before exemption, is unknown. Asking for an exempt value above
  // zero keeps this from happening while the exemption is unconfirmed or its amount missing.
  const payable = (exempt: Figure) =>
    known(
      duty.isWhollyExempt && exempt.value?.greaterThan(0) ? ZERO : fark(duty.before, exempt.value),
      'Ödenecek damga vergisi hesaplanamadı: bedel, kur ya da oran eksik.',
    );
  const taxes = {
    taxBeforeExemption: known(duty.before, 'Damga vergisi hesaplanamadı: bedel, kur ya da oran eksik.'),
    exemptTax,
    taxPayable: payable(exemptTax),
  };
  const summary = reader.summary();
  // `otherBases` is a hint and not a verdict: it goes by the document kind alone and tests neither
  // the conditions nor the end of the law.
  return {
    docKind,
    docLabel: DAMGA_DOC_LABELS[docKind],
    paper: damgaKagidiOf(kod)?.ad ?? kod,
    paperNote,
    date,
    basis,
    basisLabel: def.label,
    basisText: (basis === 'diger' && input.otherNote) || def.text,
    basisVerdict: verdict,
    conditions,
    messages,
    currency,
    baseTry: baseFigure(paper),
    fxNote: fxNoteOf(paper),
    rate: duty.rate,
    copies: input.copies,
    ...taxes,
    taxIfExempt: payable(exemptible),
    azamiApplied: duty.azamiApplied,
    wageCap: duty.wageCap,
    fee: fee
      ? moneyFigure(fee, [src('girdi', 'fee', 'Harç tutarı')])
      : missingMoney('Harç tutarı girilmedi.'),
    feeNote: feeNoteOf(def.coversFee, verdict),
    otherBases: DAMGA_EXEMPTION_BASES.filter(
      (other) =>
        other !== basis &&
        other !== 'yok' &&
        other !== 'diger' &&
        DAMGA_BASIS_DEFS[other].docs.includes(docKind),
    ).map((other) => ({ basis: other, label: DAMGA_BASIS_DEFS[other].label })),
    steps: [
      ...paper.steps,
      `Ödenecek = ${tlMetni(duty.before)} − ${tlMetni(exemptTax.value)} istisna = ${tlMetni(taxes.taxPayable.value)}.`,
    ],
    warnings: warningsOf(input, summary.unverified),
    status: statusOf(judgement, taxes),
    ...summary,
  };
}

/**
 * The way in from the stored form: amounts arrive in kuruş and the rate as text, such as '40.5',
 * so it becomes a decimal without passing through a floating-point number. Null stays null and
 * means that nothing was entered.
 */
export const evaluateDamgaInput = (
  { amountMinor, feeMinor, fxRate, ...input }: DamgaInputDto,
  set: ParameterSet,
): DamgaResult => {
  return evaluateDamga(
    {
      ...input,
      amount: minorToLira(amountMinor),
      fee: minorToLira(feeMinor),
      fxRate: fxRate === null ? null : D(fxRate),
    },
    set,
  );
};

export const damgaResultDto = (result: DamgaResult): DamgaResultDto => figuresToDto(result);
