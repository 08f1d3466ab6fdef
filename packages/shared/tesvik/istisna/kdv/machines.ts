// New machines for research (13/m) and purchases under an investment certificate (13/d), as their buyer sees them.
import { moneyFigure } from '../../../bordro/calculation.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatTRY as tl } from '../../../text/display.ts';
import { ANSWER_LABELS, type Answer } from '../catalogue.ts';
import { begin, buildComponents, rateOf, totals, type VatBlock, vatFlow } from './calculation.ts';
import {
  D13_CONDITIONS,
  type D13Condition,
  M13_CONDITIONS,
  M13_RECIPIENT,
  M13_RECIPIENT_PAPER,
  type M13Condition,
} from './condition-texts.ts';
import { checkOf, checksOf, judgeBy, proofsOf, weigh } from './conditions.ts';
import { finish } from './finish.ts';
import type { Check, KdvWizardResult } from './result.ts';
import { explainComponents } from './steps.ts';
import { type ExemptionRateKind, M13_RECIPIENT_LABELS, type M13RecipientKind } from './vocabulary.ts';
import { evaluateMachineWatch, type MachineEvent } from './watch.ts';

/**
 * What both purchase wizards ask for. The one rate applies to all parts of the purchase, and today
 * is needed just for the watch.
 */
interface Purchase {
  date: string;
  today: string;
  rate?: ExemptionRateKind | undefined;
  vat: VatBlock;
}

/**
 * A null amount was not entered. A part without a taxable reason is left to the conditions.
 */
interface Part {
  label: string;
  amount: Decimal | null;
  /** Why it is taxable whatever the conditions say. */
  taxable?: string;
}

/**
 * Everything in which 13/m and 13/d differ; evaluatePurchase itself handles both alike.
 */
interface PurchaseCase {
  wizard: 'm13' | 'd13';
  conditions: readonly Check[];
  /**
   * The reason handed to judgeBy along with the weighed conditions.
   */
  granted: string;
  /** By kind, what the exemption is for first. */
  parts: Readonly<Record<string, Part>>;
  events: readonly MachineEvent[];
  documents: readonly string[];
}

/** What was bought; a purchase without any amount still shows what it lacks. */
function boughtParts(parts: PurchaseCase['parts']) {
  // The kind doubles as the key, so a kind appears at most once, and the parts keep the order in
  // which they were written.
  const all = Object.entries(parts).map(([kind, part]) => ({ key: kind, kind, ...part }));
  const bought = all.filter(({ amount }) => amount && !amount.isZero());
  // With new machines not entered, used ones at zero and accessories at 500, just the accessories
  // remain. With no amount at all, the first part stands in, so that the result has a component on
  // which the missing price can be explained.
  return bought.length ? bought : all.slice(0, 1);
}

const SELLERS_REFUND =
  'İade hakkı istisnalı teslimi yapan satıcınındır; alıcının bu işlemden iade alacağı doğmaz.';

/**
 * Runs a purchase from the amounts to the finished result. The conditions are judged once, the
 * parts become components, and their totals feed the comparison with the entered input VAT, the
 * warnings and the watch. The warnings are pushed before finish is called with the same context.
 */
function evaluatePurchase(
  { date, today, rate, vat }: Purchase,
  set: ParameterSet,
  { wizard, conditions, granted, parts, events, documents }: PurchaseCase,
): KdvWizardResult {
  const ctx = begin(set);
  const bought = boughtParts(parts);
  const checks = weigh(
    ctx,
    conditions,
    bought.some(({ taxable }) => !taxable),
  );
  const exemptible = judgeBy(checks, granted);
  const components = buildComponents(
    ctx,
    date,
    bought.map((part) => ({ ...part, rate })),
    ({ kind }) => {
      // A part's own reason goes before the conditions: a used machine is taxed even where all
      // answers speak for the exemption.
      const reason = parts[kind]?.taxable;
      return reason ? { treatment: 'vergili', reason } : exemptible;
    },
    (kind) => kind,
  );
  explainComponents(ctx, date, components);
  const { calculatedVat, exemptBase, counts } = totals(components);
  // The seller calculates this invoice's VAT: to the buyer it is input VAT, never output VAT.
  const flow = vatFlow(
    ctx,
    vat,
    moneyFigure(ZERO, []),
    'Faturadaki KDV alıcı için yüklenilen KDV’dir; hesaplanan KDV’ye eklenmedi.',
  );
  // Compared just when both figures are known; an input VAT of zero counts as known. A used
  // machine of 1,000 at a rate of 0.2 carries 200 of VAT: an entered 150 brings the warning, an
  // entered 200 doesn't.
  if (flow.loaded.value && calculatedVat.value?.greaterThan(flow.loaded.value))
    ctx.warnings.push(
      `Girdiğiniz yüklenilen KDV (${tl(flow.loaded.value)}), vergili kalemlerin faturadaki KDV’sinden (${tl(calculatedVat.value)}) az. Faturanın KDV’sini yüklenilen KDV’ye katın.`,
    );
  // Without an exempt part there is no watch below, so events that were entered would otherwise
  // vanish without a word.
  if (events.length && !counts.istisna)
    ctx.warnings.push('İstisna uygulanmadığı için girilen satış, devir ve kullanım olayları izlenmedi.');
  // The watch needs at least one exempt part and covers the exempt base alone, so taxed parts of
  // the same invoice don't raise the exposure. The wizard's name also serves as the name of the
  // exemption watched.
  return finish(ctx, {
    wizard,
    perspective: 'Alıcı: KDV’yi faturada satıcı hesaplar',
    date,
    checks,
    components,
    flow,
    refundEvaluation: moneyFigure(ZERO, [], SELLERS_REFUND),
    refundNote: SELLERS_REFUND,
    watch: counts.istisna
      ? evaluateMachineWatch(ctx, date, events, today, exemptBase, rateOf(ctx, rate, date), wizard)
      : null,
    documents: ['Alış faturası (istisna dayanağı yazılı)', ...documents],
    refundModule: null,
  });
}

export interface M13Input extends Purchase, Readonly<Record<M13Condition, Answer>> {
  /** None while it isn't known what the buyer is. */
  recipient: M13RecipientKind | null;
  recipientDocumentKnown: Answer;
  newAmount: Decimal | null;
  usedAmount: Decimal | null;
  /** Parts and accessories outside the exemption. */
  outOfScopeAmount: Decimal | null;
  /**
   * Sales, transfers and other uses since the purchase; they matter to the watch and leave the
   * judgement of the purchase untouched.
   */
  events: readonly MachineEvent[];
}

function recipientChecks({ recipient, recipientDocumentKnown }: M13Input): Check[] {
  // Three outcomes from one field: null leaves the condition open, diger bars the exemption, and a
  // named kind such as arge_merkezi meets it.
  const standing = !recipient ? 'dogrulanmali' : recipient === 'diger' ? 'engel' : 'saglandi';
  const answer = recipient ? M13_RECIPIENT_LABELS[recipient] : ANSWER_LABELS.bilinmiyor;
  return [
    checkOf('recipient', M13_RECIPIENT, answer, standing),
    // A paper that isn't at hand leaves the buyer's standing open; it doesn't refute it.
    checkOf(
      'recipientDocumentKnown',
      M13_RECIPIENT_PAPER,
      ANSWER_LABELS[recipientDocumentKnown],
      recipientDocumentKnown === 'evet' ? 'saglandi' : 'dogrulanmali',
    ),
  ];
}

/**
 * The two checks on the buyer come first and are built apart, because the buyer's kind is a choice
 * from a list and not a yes or no. New machines must stay the first part: boughtParts falls back
 * on it when no amount was entered.
 */
export const evaluate13m = (input: M13Input, set: ParameterSet): KdvWizardResult =>
  evaluatePurchase(input, set, {
    wizard: 'm13',
    conditions: [
      ...recipientChecks(input),
      ...checksOf(M13_CONDITIONS, input, 'exclusiveUse', 'isNew', 'taxOfficeDocument', 'machineList'),
    ],
    granted: 'Yeni makine; alıcı ve kullanım koşulları sağlanıyor.',
    parts: {
      yeni: { label: 'Yeni makine ve teçhizat', amount: input.newAmount },
      kullanilmis: {
        label: 'Kullanılmış makine',
        amount: input.usedAmount,
        taxable: 'Kullanılmış makine istisna dışıdır.',
      },
      aksam: {
        label: 'Kapsam dışı aksam ve parça',
        amount: input.outOfScopeAmount,
        taxable: 'Aksam ve parça makine ve teçhizat sayılmaz; istisna dışıdır.',
      },
    },
    events: input.events,
    documents: proofsOf({ M13_RECIPIENT, ...M13_CONDITIONS }),
  });

/**
 * The answers carry the names of the conditions, as checksOf looks them up; there are no events
 * among the fields.
 */
export interface D13Input extends Purchase, Readonly<Record<D13Condition, Answer>> {
  machineAmount: Decimal | null;
  softwareAmount: Decimal | null;
  outOfListAmount: Decimal | null;
}

/**
 * Machines and software both rest on the certificate's conditions and share one judgement; what is
 * outside its list is taxed regardless. With no events to pass on, the warning about unwatched
 * events can't arise here.
 */
export const evaluate13d = (input: D13Input, set: ParameterSet): KdvWizardResult =>
  evaluatePurchase(input, set, {
    wizard: 'd13',
    conditions: checksOf(
      D13_CONDITIONS,
      input,
      'certificateHolder',
      'withinValidity',
      'inList',
      'realisedAsPlanned',
    ),
    granted: 'Belge kapsamında; koşullar sağlanıyor.',
    parts: {
      makine: { label: 'Belge kapsamındaki makine ve teçhizat', amount: input.machineAmount },
      yazilim: { label: 'Belge kapsamındaki yazılım ve gayri maddi hak', amount: input.softwareAmount },
      liste_disi: {
        label: 'Belge listesi dışındaki alım',
        amount: input.outOfListAmount,
        taxable: 'Belge listesinde olmadığı için istisna dışıdır.',
      },
    },
    events: [],
    documents: proofsOf(D13_CONDITIONS),
  });
