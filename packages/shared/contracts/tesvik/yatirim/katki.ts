// The ledger of the contribution that is used through the reduced corporate tax.
import { z } from 'zod';
import { isValidPeriod } from '../../../tesvik/yatirim/katki/periods.ts';
import { CONTRIBUTION_SOURCES } from '../../../tesvik/yatirim/records.ts';
import { CERTIFICATE_STATUSES, POOL_BASES } from '../../../vergi/tesvik/certificates.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { nullableMinor, positiveMinor } from '../../amounts.ts';
import { defineProcedure } from '../../define.ts';
import {
  idSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
} from '../../fields.ts';
import { companyInput, idOrNull, nullableInt } from '../records.ts';

/**
 * Sets out the input and output schemas of the contribution ledger and the five procedures that
 * read, plan, write and cancel its entries. A use is normally planned first and then written:
 * preview and add take the same core fields, and add returns the stored use together with a plan
 * of the same shape. Amounts ending in Minor are whole numbers, while values meant for display go
 * through the figure schema. READ is spread into the procedures that change nothing; those that
 * write spell out their own permission and audit flag.
 */
const READ = { permission: 'read', module: 'tesvik' } as const;
const texts = z.array(z.string());
const source = z.enum(CONTRIBUTION_SOURCES);
/**
 * Nullable but not optional: a use or plan without a cap must still send the key with null.
 */
const cappedBy = z.enum(['kalan_katki', 'diger_siniri']).nullable();

/**
 * Works in two steps, so the user gets the fitting message. A missing period fails the string step
 * and asks for a choice; "2025-Q5" is a string, so it is left to isValidPeriod and gets the format
 * message.
 */
export const ledgerPeriodSchema = z
  .string('Dönemi seçin.')
  .refine(isValidPeriod, 'Dönem YYYY ya da YYYY-Q1 … YYYY-Q4 biçiminde olmalıdır.');

/**
 * Mind that taxableBaseMinor is a difference here, but a total since the start of the year in the
 * input. If the year's earlier records come to 1,000,000 and the user types 1,500,000, this record
 * holds 500,000. The difference has no lower bound in the schema.
 */
export const contributionUseSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  certificateId: z.string(),
  certificateNo: z.string(),
  companyName: z.string(),
  period: z.string(),
  source,
  /** What the record adds to the year's earlier ones. */
  taxableBaseMinor: z.int(),
  cumulativeBaseMinor: z.int(),
  productionBaseMinor: nullableInt,
  exportBaseMinor: nullableInt,
  reducedBaseMinor: nullableInt,
  usedContributionMinor: z.int(),
  used: figureDtoSchema,
  corporateRate: z.string(),
  discountRate: z.string(),
  cappedBy,
  status: z.enum(['aktif', 'iptal']),
  note: nullableText,
});
export type KatkiKullanimKaydi = z.output<typeof contributionUseSchema>;

/**
 * The figures are required even when the use is refused, so a plan with a block must still fill
 * all of them. earningsCheck keeps a check that is not needed ("gerekmez") apart from one that
 * lacks its data ("eksik").
 */
export const contributionPlanSchema = z.object({
  ok: z.boolean(),
  block: z.object({ code: z.string(), message: z.string() }).nullable(),
  used: figureDtoSchema,
  remainingAfter: figureDtoSchema,
  reducedRate: figureDtoSchema,
  cumulativeUsed: figureDtoSchema,
  unusable: figureDtoSchema,
  baseDelta: figureDtoSchema,
  reducedBase: figureDtoSchema,
  cappedBy,
  kind: z.enum(['ilk', 'fark']),
  earningsCheck: z.enum(['gerekmez', 'eksik', 'uygun']),
  warnings: texts,
  message: z.string(),
});

/**
 * A period row carries no company id. A caller who needs the totals of one company must therefore
 * pass companyId instead of filtering the rows afterwards.
 */
export const tesvikLedger = defineProcedure({
  ...READ,
  name: 'tesvik.ledger',
  description:
    'Belgelerin katkı havuzlarını, katkı kullanım kayıtlarını ve dönem toplamlarını verir; şirket verilmezse kullanıcının bütün şirketlerininkini.',
  input: z.object({ companyId: idOrNull, includeCancelled: z.boolean().default(false) }),
  output: z.object({
    /** Years in which the ledger takes more than the company's base holds. */
    warnings: z.array(z.string()),
    pools: z.array(
      z.object({
        certificateId: z.string(),
        companyId: z.string(),
        companyName: z.string(),
        certificateNo: z.string(),
        certificateStatus: z.enum(CERTIFICATE_STATUSES),
        discountRate: z.string(),
        pool: figureDtoSchema,
        poolBasis: z.enum(POOL_BASES),
        carriedUse: figureDtoSchema,
        ledgerUse: figureDtoSchema,
        remaining: figureDtoSchema,
      }),
    ),
    uses: z.array(contributionUseSchema),
    periods: z.array(
      z.object({
        period: z.string(),
        investmentUsed: figureDtoSchema,
        otherUsed: figureDtoSchema,
        total: figureDtoSchema,
        taxableBase: figureDtoSchema,
        count: z.int(),
      }),
    ),
  }),
});
export type KatkiDefteri = z.output<typeof tesvikLedger.output>;

/** Of the typed base, what has a rate of its own; none says that nobody has told. */
const specialBases = { productionBaseMinor: nullableMinor, exportBaseMinor: nullableMinor };

/**
 * A plain object and not a schema, so that it can be spread into both the preview and the add
 * input; a field added here reaches both. For 2025-Q2 the base to send covers January to June, not
 * the second quarter alone.
 */
const useFields = {
  ...companyInput,
  certificateId: idSchema,
  period: ledgerPeriodSchema,
  source,
  /** From the start of the year to the end of the period. */
  taxableBaseMinor: positiveMinor('Dönem matrahını yazın.'),
  ...specialBases,
  investmentPeriod: z.boolean().default(false),
};

/**
 * Needs only the read permission and is not audited. A refusal can come back as ordinary output,
 * through ok and block, so the form can show the reason beside the figures.
 */
export const tesvikUsePreview = defineProcedure({
  ...READ,
  name: 'tesvik.usePreview',
  description:
    'Bir dönem matrahının kullandıracağı katkıyı ya da neden kullanılamayacağını verir; hiçbir kayıt oluşturmaz.',
  input: z.object(useFields),
  output: contributionPlanSchema,
});

/**
 * Takes the preview's fields again instead of a finished plan, so the caller cannot hand in its
 * own result. The month to check has to be worked out from the period: June for 2025-Q2, December
 * for 2025.
 */
export const tesvikUseAdd = defineProcedure({
  permission: 'create',
  module: 'tesvik',
  audit: true,
  name: 'tesvik.useAdd',
  description:
    'Bir dönemin katkı kullanımını, yılın önceki kayıtlarına göre farkıyla deftere yazar. Matrah yılbaşından dönem sonuna kadardır.',
  input: z.object({
    ...useFields,
    /** The company's earnings of the period, from the calculation that gave the use. */
    periodEarnings: z.object({ yatirimMinor: nullableMinor, digerMinor: nullableMinor }).optional(),
    note: optionalText(1000),
  }),
  output: z.object({ use: contributionUseSchema, plan: contributionPlanSchema }),
  periodExempt: 'Dönemin son ayı işlem sırasında denetlenir.',
});

/**
 * The order of cancelling matters because each record holds only its difference from the earlier
 * ones. With 100 in Q1 and a total of 250 in Q2, the second record holds 150; cancelling Q1 first
 * would leave 150 for a year that stands at 250. A reason is asked for in both directions.
 */
export const tesvikUseStatus = defineProcedure({
  permission: 'edit',
  module: 'tesvik',
  audit: true,
  name: 'tesvik.useStatus',
  description:
    'Katkı kullanımını gerekçesiyle iptal eder ya da yeniden etkinleştirir. Bir yılın kayıtları sondan başa doğru iptal edilir.',
  input: z.object({
    ...companyInput,
    id: idSchema,
    version: versionSchema,
    status: z.enum(['aktif', 'iptal']),
    reason: reasonSchema,
  }),
  output: contributionUseSchema,
  periodExempt: 'Kullanım kaydının son ayı işlem sırasında denetlenir.',
});

/**
 * Does not spread useFields, since here the period and the base may be missing. The output tells
 * through computed whether a calculation was made, yet summary must be filled either way. A row
 * may carry text, a figure or neither, as both are nullable.
 */
export const tesvikGuide = defineProcedure({
  ...READ,
  name: 'tesvik.guide',
  description:
    'Bir belgenin kurumlar vergisi beyannamesine yazılacak tutarlarını, hesap adımları ve uyarılarıyla verir.',
  input: z.object({
    ...companyInput,
    certificateId: idSchema,
    period: orNone(ledgerPeriodSchema),
    taxableBaseMinor: nullableMinor,
    ...specialBases,
    investmentPeriod: z.boolean().default(false),
  }),
  output: z.object({
    certificateId: z.string(),
    companyId: z.string(),
    certificateNo: z.string(),
    period: nullableText,
    computed: z.boolean(),
    tableName: z.string(),
    rows: z.array(
      z.object({
        field: z.string(),
        text: nullableText,
        figure: figureDtoSchema.nullable(),
        explanation: z.string(),
      }),
    ),
    steps: texts,
    warnings: texts,
    summary: z.object({
      reducedRate: figureDtoSchema,
      earnedContribution: figureDtoSchema,
      remainingAtStart: figureDtoSchema,
      currentUse: figureDtoSchema,
      carryForward: figureDtoSchema,
      reducedBase: figureDtoSchema,
    }),
    disclaimer: z.string(),
  }),
});

/**
 * The const assertion keeps each contract's own type at its place; a plain array would widen them
 * all to one union.
 */
export const tesvikKatkiContracts = [
  tesvikLedger,
  tesvikUsePreview,
  tesvikUseAdd,
  tesvikUseStatus,
  tesvikGuide,
] as const;
