// What the evaluation of a customs exemption file says, and the form in which it crosses to the window.
import { z } from 'zod';
import { type Decimal, decimalText } from '../../../money/decimal.ts';
import { decimalToMinor } from '../../../money/minor.ts';
import { kindsOf } from '../../../vergi/hesap/inputs.ts';
import { GUMRUK_TAX_KINDS, GUMRUK_TAX_LABELS, type GumrukTaxKind } from './vocabulary.ts';

/**
 * Listed in the order in which `documentCheck` tries them.
 */
export const DOCUMENT_STATES = [
  'belge_yok',
  'eksik_bilgi',
  'suresi_doldu',
  'dogrulanmali',
  'gecerli',
] as const;
export type DocumentState = (typeof DOCUMENT_STATES)[number];

export const DOCUMENT_STATE_LABELS: Readonly<Record<DocumentState, string>> = {
  gecerli: 'Belge geçerli',
  suresi_doldu: 'Süresi dolmuş',
  belge_yok: 'Belge yok',
  eksik_bilgi: 'Belgede eksik bilgi',
  dogrulanmali: 'Doğrulanmalı',
};

/**
 * Holds no decimals, so the internal type can be inferred from the schema and the value crosses
 * unchanged. The same goes for stages, while items, taxes and off-purpose entries need interfaces
 * of their own.
 */
const documentSchema = z.object({
  state: z.enum(DOCUMENT_STATES),
  messages: z.array(z.string()),
  catalogNote: z.string().nullable(),
});
export type DocumentCheck = z.output<typeof documentSchema>;

export const STAGE_STATES = ['tamam', 'eksik', 'bekliyor'] as const;
export type StageState = (typeof STAGE_STATES)[number];

/**
 * The keys of this object define the stages: both `StageKey` and the schema's enum are taken from
 * them.
 */
export const STAGE_LABELS = {
  proje: 'Proje bağlantısı',
  liste: 'Eşya / makine listesi',
  gtip: 'GTİP kodları',
  deger: 'Miktar ve değer',
  amac: 'Kullanım amacı',
  izin: 'İzin ve uygunluk',
  belge: 'Muafiyet belgesi',
  beyanname: 'İthalat beyannamesi',
  kullanim: 'Kullanımın izlenmesi',
  kapatma: 'Dosyanın kapatılması',
} as const;
export type StageKey = keyof typeof STAGE_LABELS;

const stageSchema = z.object({
  key: z.enum(kindsOf(STAGE_LABELS)),
  label: z.string(),
  state: z.enum(STAGE_STATES),
  detail: z.string(),
});
export type Stage = z.output<typeof stageSchema>;

export interface ItemResult {
  id: string;
  label: string;
  approvedQty: Decimal | null;
  /** In force on the day of the evaluation. */
  effectiveQty: Decimal | null;
  importedQty: Decimal;
  /**
   * What is still in use. Goods used off purpose are taken first from those unaccounted for, then
   * from these: with ten imported and put to use, selling 4 leaves 6.
   */
  usedQty: Decimal;
  offPurposeQty: Decimal;
  returnedQty: Decimal;
  /**
   * Falls below zero on an over-import: 10 approved and 12 imported give −2.
   */
  balanceQty: Decimal | null;
  /**
   * Null when it can't be told, for example when a line has no value or is in another currency, or
   * after a revision of the quantity. Otherwise 5000 approved less 2200 declared leaves 2800.
   */
  balanceValue: Decimal | null;
  /** Imported, and nobody has said what became of it. */
  unaccountedQty: Decimal;
  overImport: boolean;
  /** Of the last line compared: how far its unit value is from the approved one. */
  unitValueDiffRatio: Decimal | null;
  valueNotes: string[];
}

export interface TaxResult {
  kind: GumrukTaxKind;
  label: string;
  basis: string;
  assessed: Decimal;
  /** No line lacks its assessment. */
  assessedKnown: boolean;
  exemptConfirmed: Decimal;
  /**
   * Claimed or unanswered exemptions that aren't sure. They are kept out of `payable` too, so a
   * payable of 0 doesn't mean that nothing may be owed.
   */
  exemptUnverified: Decimal;
  payable: Decimal;
  /**
   * Counts payments even on lines whose assessment is missing.
   */
  paid: Decimal;
  notes: string[];
}

export interface OffPurpose {
  itemId: string;
  label: string;
  qty: Decimal;
  /**
   * The waived tax that falls on the off-purpose quantity, by kind; a kind may be absent.
   */
  forgone: Partial<Record<GumrukTaxKind, Decimal>>;
  note: string;
}

/**
 * Keeps amounts as decimals; rounding to minor units is left to `gumrukEvaluationDto`.
 */
export interface GumrukEvaluation {
  stages: Stage[];
  document: DocumentCheck;
  items: ItemResult[];
  taxes: TaxResult[];
  offPurpose: OffPurpose[];
  fxNotes: string[];
  warnings: string[];
  blockers: string[];
  nextActions: string[];
  canClose: boolean;
}

const texts = z.array(z.string());
/**
 * Quantities cross as decimal text, which keeps fractions exact; money crosses as whole minor
 * units.
 */
const qty = z.string();

export const gumrukEvaluationSchema = z.object({
  stages: z.array(stageSchema),
  document: documentSchema,
  items: z.array(
    z.object({
      id: z.string(),
      label: z.string(),
      approvedQty: qty.nullable(),
      effectiveQty: qty.nullable(),
      importedQty: qty,
      usedQty: qty,
      offPurposeQty: qty,
      returnedQty: qty,
      balanceQty: qty.nullable(),
      balanceValueMinor: z.int().nullable(),
      unaccountedQty: qty,
      overImport: z.boolean(),
      unitValueDiffRatio: z.string().nullable(),
      valueNotes: texts,
    }),
  ),
  taxes: z.array(
    z.object({
      kind: z.enum(GUMRUK_TAX_KINDS),
      label: z.string(),
      basis: z.string(),
      assessedMinor: z.int(),
      assessedKnown: z.boolean(),
      exemptConfirmedMinor: z.int(),
      exemptUnverifiedMinor: z.int(),
      payableMinor: z.int(),
      paidMinor: z.int(),
      notes: texts,
    }),
  ),
  offPurpose: z.array(
    z.object({
      itemId: z.string(),
      label: z.string(),
      qty,
      forgone: z.array(z.object({ kind: z.enum(GUMRUK_TAX_KINDS), label: z.string(), amountMinor: z.int() })),
      note: z.string(),
    }),
  ),
  fxNotes: texts,
  warnings: texts,
  blockers: texts,
  nextActions: texts,
  canClose: z.boolean(),
});
export type GumrukEvaluationDto = z.output<typeof gumrukEvaluationSchema>;

/**
 * A ratio of 0.1 crosses as "0.100000".
 */
const RATIO_PLACES = 6;

/**
 * Fields that get a new name are pulled out before the spread, so their decimals don't slip into
 * the DTO. Fields that keep their name are overwritten after it, which is why the spread has to
 * come first.
 */
export const gumrukEvaluationDto = ({
  items,
  taxes,
  offPurpose,
  ...evaluation
}: GumrukEvaluation): GumrukEvaluationDto => ({
  ...evaluation,
  items: items.map(({ balanceValue, unitValueDiffRatio, ...item }) => ({
    ...item,
    approvedQty: decimalText(item.approvedQty),
    effectiveQty: decimalText(item.effectiveQty),
    importedQty: decimalText(item.importedQty),
    usedQty: decimalText(item.usedQty),
    offPurposeQty: decimalText(item.offPurposeQty),
    returnedQty: decimalText(item.returnedQty),
    balanceQty: decimalText(item.balanceQty),
    balanceValueMinor: balanceValue && decimalToMinor(balanceValue),
    unaccountedQty: decimalText(item.unaccountedQty),
    unitValueDiffRatio: unitValueDiffRatio?.toFixed(RATIO_PLACES) ?? null,
  })),
  taxes: taxes.map(({ assessed, exemptConfirmed, exemptUnverified, payable, paid, ...tax }) => ({
    ...tax,
    assessedMinor: decimalToMinor(assessed),
    exemptConfirmedMinor: decimalToMinor(exemptConfirmed),
    exemptUnverifiedMinor: decimalToMinor(exemptUnverified),
    payableMinor: decimalToMinor(payable),
    paidMinor: decimalToMinor(paid),
  })),
  offPurpose: offPurpose.map(({ qty: quantity, forgone, ...entry }) => ({
    ...entry,
    qty: decimalText(quantity),
    forgone: GUMRUK_TAX_KINDS.flatMap((kind) => {
      // Walking the list of kinds turns the partial record into a list with a fixed order. A
      // decimal is an object and so truthy even at zero; only absent kinds are dropped.
      const amount = forgone[kind];
      return amount ? [{ kind, label: GUMRUK_TAX_LABELS[kind], amountMinor: decimalToMinor(amount) }] : [];
    }),
  })),
});
