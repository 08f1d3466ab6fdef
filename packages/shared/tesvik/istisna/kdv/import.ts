/*
 * Works out the VAT of an import that may be exempt, seen from the importer's side.
 * evaluateIthalat weighs two separate sets of conditions, gives each line the judgement of its
 * kind and turns the lines into components. From the components' totals come the VAT flow at
 * customs and the base of the machine watch; the refund is fixed at zero. One context from begin
 * is shared along the way, and its steps are appended in call order, so the sentences about the
 * components precede the one about the VAT paid at customs.
 */
import { missingMoney, moneyFigure } from '../../../bordro/calculation.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { Figure } from '../../../money/figure.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatTRY as tl } from '../../../text/display.ts';
import { ANSWER_LABELS, type Answer } from '../catalogue.ts';
import { begin, buildComponents, rateOf, totals, type VatFlow, type WizardContext } from './calculation.ts';
import { IMPORT_CONDITIONS, IMPORT_DEDUCTION, type ImportCondition } from './condition-texts.ts';
import { checksOf, judgeBy, proofsOf, weigh } from './conditions.ts';
import { finish } from './finish.ts';
import type { Check, ComponentResult, KdvWizardResult, MachineWatch } from './result.ts';
import { explainComponents } from './steps.ts';
import { type ExemptionRateKind, IMPORT_LINE_LABELS, type ImportLineKind } from './vocabulary.ts';
import { evaluateMachineWatch } from './watch.ts';

/**
 * The answers lie at the top level under the names of their conditions, which lets the whole input
 * be handed to checksOf. The transaction date picks the rates; today goes nowhere but into the
 * machine watch.
 */
export interface ImportInput extends Readonly<Record<ImportCondition, Answer>> {
  date: string;
  today: string;
  lines: readonly {
    /**
     * watchOf finds a component's line again by this key to read its rate, so two lines with one
     * key would both get the rate of the earlier.
     */
    key: string;
    kind: ImportLineKind;
    label?: string | undefined;
    /** Customs value with the duties and costs that article 21 adds. */
    vatBase: Decimal | null;
    rate?: ExemptionRateKind | undefined;
  }[];
  /** The VAT paid at customs may be deducted. */
  deductionRight: Answer;
}

const DEDUCTION_MESSAGES: Readonly<Record<Answer, string>> = {
  evet: 'Gümrükte ödenen KDV, ithalatın yapıldığı ayda indirilir.',
  hayir: 'İndirim hakkı yok: gümrükte ödenen KDV maliyete ya da gidere yazılır.',
  bilinmiyor: 'İndirim hakkı bilinmediği için indirilecek KDV hesaplanmadı.',
};

/**
 * The right to deduct has no say in the exemption, so this check has no effect and joins the list
 * after the conditions have been weighed and judged.
 */
const deductionCheck = (answer: Answer): Check => ({
  key: 'deductionRight',
  label: IMPORT_DEDUCTION.label,
  answer: ANSWER_LABELS[answer],
  effect: 'etkisiz',
  basis: IMPORT_DEDUCTION.basis,
  message: DEDUCTION_MESSAGES[answer],
});

/** The importer pays the calculated VAT at customs: it is its input VAT at once. */
function importFlow({ steps }: WizardContext, paid: Figure, right: Answer): VatFlow {
  // An unknown right stays a missing figure, while a denied one is a real zero. With 200 paid at
  // customs, evet gives 200, hayir gives 0 and bilinmiyor gives no amount.
  const deductible = {
    evet: paid,
    hayir: moneyFigure(ZERO, [], DEDUCTION_MESSAGES.hayir),
    bilinmiyor: missingMoney(DEDUCTION_MESSAGES.bilinmiyor, ['indirim hakkı']),
  }[right];
  // A zero amount is still a Decimal object and so truthy: a step is written for it too, and is
  // left out just when the VAT is missing.
  if (paid.value) steps.push(`Gümrükte ödenecek KDV ${tl(paid.value)}. ${DEDUCTION_MESSAGES[right]}`);
  return {
    loaded: paid,
    deductible,
    carryForward: {
      ...missingMoney(
        'Devreden KDV, ayın bütün işlemleriyle KDV beyannamesinde belli olur; ithalat tek başına göstermez.',
      ),
      notCalculable: true,
    },
  };
}

/** The exempt machines must stay with their importer, as if they had been bought at home. */
function watchOf(
  ctx: WizardContext,
  { date, today, lines }: ImportInput,
  components: readonly ComponentResult[],
): MachineWatch | null {
  // The result has room for one watch. The research machines are tried first, and the first kind
  // with an exempt component decides.
  for (const [kind, exemption] of [
    ['yeni_makine', 'm13'],
    ['belge_kapsami', 'd13'],
  ] as const) {
    // Lines that are taxed or still open are left out: nothing was exempted on them that could be
    // asked back.
    const exempt = components.filter((part) => part.kind === kind && part.treatment === 'istisna');
    const [first] = exempt;
    if (!first) continue;
    const rate = rateOf(ctx, lines.find(({ key }) => key === first.key)?.rate, date);
    // An import carries no events of sale or transfer, hence the empty list. The base is that of
    // this kind's exempt components, not of the whole import.
    return evaluateMachineWatch(ctx, date, [], today, totals(exempt).exemptBase, rate, exemption);
  }
  return null;
}

const NO_REFUND = 'İstisnalı ithalatta KDV ödenmez; bu işlemden iade doğmaz.';

export function evaluateIthalat(input: ImportInput, set: ParameterSet): KdvWizardResult {
  const ctx = begin(set);
  const { date, lines, deductionRight } = input;
  const { recipientQualifies, exclusiveUse, certificateCovers } = IMPORT_CONDITIONS;
  const has = (kind: ImportLineKind) => lines.some((line) => line.kind === kind);
  // Research machines and certificate goods are weighed apart, so an open answer about the
  // certificate can't hold back a research machine. The last argument says whether a line rests on
  // these conditions at all.
  const research = weigh(
    ctx,
    checksOf(IMPORT_CONDITIONS, input, 'recipientQualifies', 'exclusiveUse'),
    has('yeni_makine'),
  );
  const certified = weigh(ctx, checksOf(IMPORT_CONDITIONS, input, 'certificateCovers'), has('belge_kapsami'));
  // Lines of one kind share one judgement, settled before the components are built. Other goods
  // are taxed whatever the answers are.
  const judgements = {
    yeni_makine: judgeBy(research, 'Yurt içinde teslimi istisna olan yeni makine; ithalatı da istisnadır.'),
    belge_kapsami: judgeBy(certified, 'Teşvik belgesi kapsamında; ithalatı da istisnadır.'),
    diger: { treatment: 'vergili', reason: 'İstisna kapsamına giren bir eşya değil.' },
  } as const;
  // The VAT base takes the place of the price here, under the name the components use; a base not
  // entered goes on as null.
  const components = buildComponents(
    ctx,
    date,
    lines.map(({ vatBase, ...line }) => ({ ...line, amount: vatBase })),
    ({ kind }) => judgements[kind],
    (kind) => IMPORT_LINE_LABELS[kind],
  );
  // With an exempt machine of 1,000 and other goods of 500 at a rate of 0.2, the calculated VAT is
  // 100, and that is what importFlow takes as paid at customs.
  explainComponents(ctx, date, components);
  return finish(ctx, {
    wizard: 'ithalat',
    perspective: 'Alıcı: KDV’yi gümrükte ödeyen ithalatçı',
    date,
    checks: [...research, ...certified, deductionCheck(deductionRight)],
    components,
    flow: importFlow(ctx, totals(components).calculatedVat, deductionRight),
    refundEvaluation: moneyFigure(ZERO, [], NO_REFUND),
    refundNote: NO_REFUND,
    watch: watchOf(ctx, input, components),
    documents: [
      'Gümrük giriş beyannamesi',
      ...(has('yeni_makine') ? proofsOf({ recipientQualifies, exclusiveUse }) : []),
      ...(has('belge_kapsami') ? proofsOf({ certificateCovers }) : []),
    ],
    refundModule: null,
  });
}
