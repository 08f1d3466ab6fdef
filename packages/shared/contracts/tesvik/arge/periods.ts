/*
 * Contracts for the inputs of a deduction period, the yearly indicators beside it, and the step
 * that finalises or reopens the period. A period is saved first, then calculated by the view in
 * views.ts, and finalised by id and version. Indicators hang on the deduction kind and the fiscal
 * year rather than on a period's id. Unknown figures stay null through all of this, so that they
 * aren't mistaken for zero.
 */
import { z } from 'zod';
import {
  ARGE_IND_DEDUCTION_KINDS,
  ARGE_IND_INDICATOR_UNITS,
  ARGE_IND_MERGER_KINDS,
  ARGE_IND_PERIOD_KINDS,
} from '../../../tesvik/arge/records.ts';
import { KURUM_TURLERI } from '../../../vergi/corporation-kinds.ts';
import { nullableMinor, signedMinor, zeroMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  requiredDate,
  versionSchema,
} from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import {
  companyInput,
  nullableInt,
  optionalDecimal,
  PERIOD_EXEMPT,
  supportRecordSchema,
  updateFields,
} from '../records.ts';

/** From which the earnings before the deduction are derived, and its effect on the minimum corporate tax. */
export const argeIndVergiGirdisiSchema = z.object({
  kurumTuru: z.enum(KURUM_TURLERI).default('genel'),
  ticariBilancoKariMinor: z.int('Ticari bilanço kârını yazın (zarar eksi yazılır).'),
  kkegMinor: zeroMinor,
  /** Exemptions that the base of the minimum tax leaves out, and those that it doesn't. */
  dusulebilirMinor: zeroMinor,
  dusulemezMinor: zeroMinor,
  gecmisZararMinor: zeroMinor,
});

/**
 * `carryInManualMinor` and `priorSpendManualMinor` are figures typed in by hand; null says that
 * none was given, whereas 0 is an amount. `taxInput` is null as a whole or complete, and a stored
 * one without `kurumTuru` is read as 'genel'. `finalizedAt` isn't among the inputs of a save; it
 * belongs to the finalising step.
 */
export const argeIndDonemSchema = supportRecordSchema.extend({
  companyId: z.string(),
  deductionKind: z.enum(ARGE_IND_DEDUCTION_KINDS),
  fiscalYear: z.int(),
  periodKind: z.enum(ARGE_IND_PERIOD_KINDS),
  periodFrom: z.string(),
  periodTo: z.string(),
  partialReason: nullableText,
  profitMinor: nullableInt,
  taxInput: argeIndVergiGirdisiSchema.nullable(),
  carryInManualMinor: nullableInt,
  priorSpendManualMinor: nullableInt,
  newCenter: z.boolean(),
  mergerKind: z.enum(ARGE_IND_MERGER_KINDS),
  specialCaseBasis: nullableText,
  finalizedAt: nullableText,
});

/**
 * Writes its settings out because `WRITE` is declared below it and can't be read yet when this
 * line runs; keep the two alike. `profitMinor` accepts a loss as a negative amount, unlike a
 * missing value, which means that the earnings aren't known.
 */
export const argeIndDonemKaydet = defineProcedure({
  name: 'argeInd.donemKaydet',
  description:
    'Ar-Ge ya da tasarım indirimi döneminin girdilerini kaydeder. Bilinmeyen tutar boş bırakılır; devreden indirim yoksa 0 girilir.',
  input: z
    .object({
      ...companyInput,
      ...updateFields,
      deductionKind: z.enum(ARGE_IND_DEDUCTION_KINDS),
      fiscalYear: z.int().min(2000).max(2100),
      periodKind: z.enum(ARGE_IND_PERIOD_KINDS).default('yillik'),
      periodFrom: requiredDate('Dönem başlangıcı seçilmelidir.'),
      periodTo: requiredDate('Dönem bitişi seçilmelidir.'),
      partialReason: optionalText(300),
      /** Earnings before the deduction; none until they are known. */
      profitMinor: orNone(signedMinor),
      taxInput: orNone(argeIndVergiGirdisiSchema),
      carryInManualMinor: nullableMinor,
      priorSpendManualMinor: nullableMinor,
      newCenter: z.boolean().default(false),
      mergerKind: z.enum(ARGE_IND_MERGER_KINDS).default('yok'),
      specialCaseBasis: optionalText(1000),
    })
    .superRefine(({ periodFrom, periodTo }, issues) => {
      // A text comparison, right as long as both dates are written year first with fixed widths. A
      // period of a single day passes.
      if (periodTo < periodFrom) issueAt(issues, ['periodTo'], 'Dönem bitişi başlangıçtan önce olamaz.');
    }),
  output: argeIndDonemSchema,
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  periodExempt: PERIOD_EXEMPT,
  auditFields: ['companyId', 'id', 'deductionKind', 'fiscalYear', 'periodKind'],
});

/**
 * The values are decimals kept as text, and null means not entered. views.ts adds a computed
 * `result` to this record, so the increase and the state aren't stored here.
 */
export const argeIndGostergeSchema = supportRecordSchema.extend({
  companyId: z.string(),
  deductionKind: z.enum(ARGE_IND_DEDUCTION_KINDS),
  fiscalYear: z.int(),
  code: z.string(),
  label: z.string(),
  unit: z.enum(ARGE_IND_INDICATOR_UNITS),
  previousValue: nullableText,
  currentValue: nullableText,
  sourceNote: nullableText,
});

/**
 * Used by the two contracts below; `argeIndDonemKaydet` above doesn't follow a change made here.
 */
const WRITE = { permission: 'edit', module: 'tesvik', audit: true, periodExempt: PERIOD_EXEMPT } as const;

/**
 * The code is trimmed before it is matched, so " AB_1 " is kept as "AB_1", but "ab_1" is refused
 * rather than capitalised. Both ends of the year range, 2000 and 2100, are allowed.
 */
export const argeIndGostergeKaydet = defineProcedure({
  ...WRITE,
  name: 'argeInd.gostergeKaydet',
  description:
    'İlave indirimin bağlı olduğu yıllık bir göstergeyi kaydeder. Boş değer girilmemiş demektir, sıfır değildir.',
  input: z.object({
    ...companyInput,
    ...updateFields,
    deductionKind: z.enum(ARGE_IND_DEDUCTION_KINDS),
    fiscalYear: z.int().min(2000).max(2100),
    code: z
      .string()
      .trim()
      .regex(/^[A-Z0-9_]{2,40}$/, 'Gösterge kodu büyük harf, rakam ve alt çizgiden oluşmalıdır.'),
    label: z.string().trim().min(3, 'Gösterge adını en az 3 karakterle yazın.').max(200),
    unit: z.enum(ARGE_IND_INDICATOR_UNITS).default('oran'),
    previousValue: optionalDecimal,
    currentValue: optionalDecimal,
    sourceNote: optionalText(500),
  }),
  output: argeIndGostergeSchema,
  auditFields: ['companyId', 'id', 'deductionKind', 'fiscalYear', 'code'],
});

/**
 * One contract for both directions, chosen by `finalize`. It takes none of the period's figures,
 * so changes must be saved beforehand, and `version` says which state of the period the caller
 * saw. The schema lets `reason` be none either way, so a rule that depends on the direction has to
 * be applied by the handler.
 */
export const argeIndDonemKesinlestir = defineProcedure({
  ...WRITE,
  name: 'argeInd.donemKesinlestir',
  description:
    'Dönem hesabını o anki sonucuyla kesinleştirir ya da gerekçesiyle yeniden açar. Hakkı hesaplanamayan dönem kesinleşmez.',
  input: z.object({
    ...companyInput,
    id: idSchema,
    version: versionSchema,
    finalize: z.boolean(),
    reason: orNone(reasonSchema),
  }),
  output: argeIndDonemSchema,
  auditFields: ['companyId', 'id', 'finalize'],
});
