/*
 * Evaluates a service sold abroad from the seller's side, up to the VAT whose refund may be
 * considered. The conditions decide on the exported services alone; domestic services and goods
 * get fixed judgements. Components lead to totals, totals to the VAT flow, and refundOf needs
 * both, so the order of these calls can't be changed. All of them add to one context, which finish
 * receives at the end.
 */
import { missingMoney, moneyFigure } from '../../../bordro/calculation.ts';
import { Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatTRY as tl } from '../../../text/display.ts';
import { yuzdeMetni } from '../../../vergi/hesap/texts.ts';
import { KDV_IADE_TURU_TANIMLARI } from '../../../vergi/kdv/refund-kinds.ts';
import { ANSWER_LABELS, type Answer } from '../catalogue.ts';
import {
  begin,
  buildComponents,
  type ComponentInput,
  type Judgement,
  rateOf,
  type Totals,
  totals,
  type VatBlock,
  type VatFlow,
  vatFlow,
  type WizardContext,
} from './calculation.ts';
import { EXPORT_CONDITIONS, EXPORT_OVERLAP, type ExportCondition } from './condition-texts.ts';
import { checksOf, judgeBy, proofsOf, weigh } from './conditions.ts';
import { finish } from './finish.ts';
import type { Check, KdvWizardResult } from './result.ts';
import { explainComponents } from './steps.ts';
import { SERVICE_EXPORT_LABELS, type ServiceExportKind } from './vocabulary.ts';

/**
 * The answers to the export conditions sit beside the other fields under their own names, so the
 * input itself can be given to checksOf.
 */
export interface ServiceExportInput extends Readonly<Record<ExportCondition, Answer>> {
  date: string;
  components: readonly ComponentInput<ServiceExportKind>[];
  /** The same sale is also exempt as software from a technology zone. */
  alsoGecici20: Answer;
  vat: VatBlock;
}

const OVERLAP_MESSAGES: Readonly<Record<Answer, string>> = {
  evet: 'Satış teknokent yazılım istisnasına da giriyor. İhraç edilen yazılımda yüklenilen KDV yine indirilir ve iade edilir; yurt içi satışta iade yoktur.',
  hayir: 'Satış yalnız hizmet ihracı istisnasına giriyor.',
  bilinmiyor:
    'Satışın teknokent yazılım istisnasına girip girmediği bilinmiyor; ihraçta iade buna bağlı değildir.',
};

/**
 * Has no effect on the exemption and is added after the weighing: the overlap is explained to the
 * reader but changes neither judgement nor refund.
 */
const overlapCheck = (answer: Answer): Check => ({
  key: 'alsoGecici20',
  label: EXPORT_OVERLAP.label,
  answer: ANSWER_LABELS[answer],
  effect: 'etkisiz',
  basis: EXPORT_OVERLAP.basis,
  message: OVERLAP_MESSAGES[answer],
});

/**
 * The type shuts out exported services, which are judged by the conditions. Goods stay open, since
 * their exemption rests on a customs declaration that isn't asked for here.
 */
function judgeOther(kind: Exclude<ServiceExportKind, 'hizmet'>): Judgement {
  return kind === 'mal'
    ? {
        treatment: 'dogrulanmali',
        reason:
          'Mal teslimi hizmet ihracı değildir; mal ihracı istisnası gümrük beyannamesiyle ayrıca doğrulanır.',
      }
    : { treatment: 'vergili', reason: 'Türkiye’de yararlanılan hizmet istisna dışıdır.' };
}

/** At most the input VAT, what the return couldn't deduct, and the general rate on the exempt price. */
function refundOf(
  ctx: WizardContext,
  { date }: ServiceExportInput,
  { exemptBase, counts }: Totals,
  { loaded, carryForward }: VatFlow,
): Figure {
  // Without an exempt component the answer depends on why: if one is still open, the refund is
  // unknown and stays missing; if all are taxed, it is a true zero.
  if (!counts.istisna)
    return counts.dogrulanmali
      ? missingMoney('İstisna doğrulanmadığı için iadesi değerlendirilecek KDV hesaplanmadı.')
      : moneyFigure(ZERO, [], 'İstisna işlem olmadığı için iadesi değerlendirilecek KDV yok.');
  // The ceiling uses the general rate even where a component names a reduced one.
  const { code, value: rate } = rateOf(ctx, 'genel', date);
  // The first missing figure is returned as it is, so the reader sees that figure's own note on
  // what is lacking.
  const lacking = [exemptBase, loaded, carryForward].find(({ value }) => !value);
  if (lacking) return lacking;
  // Past the test above the three amounts are present, so in effect this catches a missing rate.
  // They are tested again because the compiler can't infer their presence from find.
  if (!exemptBase.value || !loaded.value || !carryForward.value || !rate)
    return missingMoney(
      `${code} parametresinin işlem tarihinde geçerli sürümü defterde yok; iade üst sınırı hesaplanamadı.`,
      [code],
    );
  // Made a money amount before the comparison, so the limit shown in the step is the very one that
  // was compared.
  const limit = toMoney(exemptBase.value.times(rate));
  // With input VAT of 300, a carry-forward of 250 and an exempt price of 1,000 at a rate of 0.2,
  // the limit is 200 and so is the refund. Were the carry-forward 120, the refund would be 120.
  const refund = Decimal.min(loaded.value, carryForward.value, limit);
  ctx.steps.push(
    `İadesi değerlendirilecek KDV = en küçük (yüklenilen ${tl(loaded.value)}; devreden ${tl(carryForward.value)}; üst sınır ${tl(exemptBase.value)} × ${yuzdeMetni(rate)} = ${tl(limit)}) = ${tl(refund)}.`,
  );
  // The rate's parameter is named as a source even when another amount was the smallest, since it
  // took part in the comparison.
  return moneyFigure(refund, [src('hesap', 'iade', 'İade değerlendirmesi'), ctx.reader.source(code, date)]);
}

const REFUND_NOTE =
  'Bu tutar bir iade talebi değildir; iade KDV İade Analizi’nde ayın bütün işlemleriyle hesaplanır.';

export function evaluateHizmetIhracati(input: ServiceExportInput, set: ParameterSet): KdvWizardResult {
  const ctx = begin(set);
  const { date, alsoGecici20 } = input;
  // The last argument tells whether an exported service is among the components; goods or domestic
  // services alone don't rest on these conditions.
  const checks = weigh(
    ctx,
    checksOf(EXPORT_CONDITIONS, input, 'foreignCustomer', 'benefitAbroad'),
    input.components.some(({ kind }) => kind === 'hizmet'),
  );
  const service = judgeBy(checks, 'Yurt dışındaki müşteri için yapılan ve yurt dışında yararlanılan hizmet.');
  const components = buildComponents(
    ctx,
    date,
    input.components,
    ({ kind }) => (kind === 'hizmet' ? service : judgeOther(kind)),
    (kind) => SERVICE_EXPORT_LABELS[kind],
  );
  explainComponents(ctx, date, components);
  const sums = totals(components);
  // Goods are listed as unverified whatever the answers say, and before finish is called with the
  // context.
  if (components.some(({ kind }) => kind === 'mal'))
    ctx.unverified.push('Birlikte satılan malın ihracat istisnası');
  const flow = vatFlow(
    ctx,
    input.vat,
    sums.calculatedVat,
    'İndirilemeyen kısmın iadesi ayrıca değerlendirilir.',
  );
  const refundEvaluation = refundOf(ctx, input, sums, flow);
  // The pointer to the refund analysis appears once a component is exempt, even if the refund
  // itself came out as zero or missing.
  return finish(ctx, {
    wizard: 'hizmet_ihracati',
    perspective: 'Satıcı: hizmeti yurt dışına veren şirket',
    date,
    checks: [...checks, overlapCheck(alsoGecici20)],
    components,
    flow,
    refundEvaluation,
    refundNote: REFUND_NOTE,
    watch: null,
    documents: [...proofsOf(EXPORT_CONDITIONS), ...KDV_IADE_TURU_TANIMLARI.value.hizmetIhracati.belgeler],
    refundModule: sums.counts.istisna
      ? {
          note: 'KDV İade Analizi ekranında "Hizmet ihracatı" türünü çalıştırın; iade burada açılmaz.',
        }
      : null,
  });
}
