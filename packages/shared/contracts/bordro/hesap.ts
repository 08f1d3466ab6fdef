/*
 * Describes the payroll calculations and the records kept of them. The calculators store nothing
 * and add journal entry proposals to their results. Saving takes the calculation's input and
 * computes it again, so the stored amounts don't come from the caller. Saved records can then be
 * listed in short form, opened with their input or archived. Two further calls show the parameters
 * behind the amounts, and one reads a staff list from a file into rows.
 */
import { z } from 'zod';
import { PAYROLL_KINDS } from '../../bordro/kinds.ts';
import { historicParametersSchema, parameterStatusSchema } from '../../bordro/parameter-views.ts';
import { laborClaimsResultSchema, severanceResultSchema } from '../../bordro/tazminat/results.ts';
import { incentiveResultSchema } from '../../bordro/tesvik/results.ts';
import {
  bulkResultSchema,
  netToGrossSchema,
  payrollResultSchema,
  yearlyResultSchema,
} from '../../bordro/ucret/results.ts';
import { journalEntryProposalSchema } from '../../vergi/yevmiye/proposal.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  monthSchema,
  nullableText,
  optionalText,
  orNone,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';
import {
  brutNetInput,
  iscilikInput,
  kidemIhbarInput,
  netBrutInput,
  payrollCalculationSchema,
  staffRowSchema,
  tesvikInput,
  topluInput,
  yillikInput,
} from './inputs.ts';

/**
 * For the procedures that store nothing. Reading a staff file is the exception: it asks for
 * 'import' and sets its own values.
 */
const read = { module: 'uyum', permission: 'read' } as const;
/**
 * Leaves the permission open: saving names 'create' and archiving 'edit'.
 */
const write = {
  module: 'uyum',
  audit: true,
  periodExempt: 'Kayıtlı bordro hesabı bir ön hesaptır; muhasebe kaydı oluşturmaz.',
} as const;

/**
 * A plain object of fields and not a schema, so it can be passed to `extend` on each result. The
 * array is required; a calculation without entries gives an empty one.
 */
export const withJournal = { journal: z.array(journalEntryProposalSchema) };

/**
 * The journal is joined on here, so the result schema of the calculation itself stays free of it.
 * The other calculators do the same.
 */
export const bordroBrutNet = defineProcedure({
  name: 'bordro.brutNet',
  description: 'Bir ayın brüt ücretinden kesintileri, neti ve işveren maliyetini hesaplar.',
  input: brutNetInput,
  output: payrollResultSchema.extend(withJournal),
  ...read,
});

/**
 * The inverse of `bordroBrutNet`: the net is given and the gross is sought, which is why it has
 * its own result form.
 */
export const bordroNetBrut = defineProcedure({
  name: 'bordro.netBrut',
  description: 'Hedef net ücreti veren brüt ücreti bulur.',
  input: netBrutInput,
  output: netToGrossSchema.extend(withJournal),
  ...read,
});

/**
 * Income tax is progressive over the year's cumulative base, so a month's tax depends on the
 * months before it. Twelve separate calls that ignored those bases would give other amounts.
 */
export const bordroYillik = defineProcedure({
  name: 'bordro.yillik',
  description: 'Bir çalışanın on iki ayını kümülatif matrahla hesaplar.',
  input: yillikInput,
  output: yearlyResultSchema.extend(withJournal),
  ...read,
});

export const bordroToplu = defineProcedure({
  name: 'bordro.toplu',
  description: 'Bir personel listesinin bir aylık bordrosunu ve toplamlarını hesaplar.',
  input: topluInput,
  output: bulkResultSchema.extend(withJournal),
  ...read,
});

export const bordroKidemIhbar = defineProcedure({
  name: 'bordro.kidemIhbar',
  description: 'Kıdem ve ihbar tazminatını ve yıllık izin hakkını hesaplar.',
  input: kidemIhbarInput,
  output: severanceResultSchema.extend(withJournal),
  ...read,
});

export const bordroTesvik = defineProcedure({
  name: 'bordro.tesvik',
  description: 'Bir sigortalı için her SGK teşvikinin aylık destek tutarını hesaplar.',
  input: tesvikInput,
  output: incentiveResultSchema.extend(withJournal),
  ...read,
});

export const bordroIscilik = defineProcedure({
  name: 'bordro.iscilik',
  description: 'Fazla çalışma, tatil ve izin alacaklarını, istenirse tazminat ve faiziyle hesaplar.',
  input: iscilikInput,
  output: laborClaimsResultSchema.extend(withJournal),
  ...read,
});

/**
 * Used for the stored state and for the filter of the list, so both know the same values.
 */
const statusSchema = z.enum(['aktif', 'arsiv']);

/**
 * The company is nullable because a calculation can be saved without one. `outdated` belongs to
 * this base form, so listing, opening, saving and archiving all return it, null when the amounts
 * still hold.
 */
const savedSummarySchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: nullableText,
  companyName: nullableText,
  kind: z.enum(PAYROLL_KINDS),
  title: z.string(),
  period: z.string(),
  unverified: z.boolean(),
  headlineMinor: z.number().nullable(),
  status: statusSchema,
  note: nullableText,
  /** Why its amounts are others today. */
  outdated: nullableText,
});
export type SavedPayroll = z.output<typeof savedSummarySchema>;

/**
 * Check `kind` before using `input`, which has no type of its own. The two arrays carry no
 * employee names, so their order must be kept. A null base marks an estimate and must not be taken
 * for 0: [1500000, null] has one usable base. Both arrays are required, so a record with nothing
 * to leave behind sends them empty.
 */
const savedRecordSchema = savedSummarySchema.extend({
  /** It has the form of its kind. */
  input: z.unknown(),
  /** Of a month, each employee's income-tax base at its end; none where it is an estimate. */
  monthEndBasesMinor: z.array(z.int().nullable()),
  /** Of a month, what its premium ceiling left of each employee's extra payments. */
  leftOverExtrasMinor: z.array(z.int()),
});

/** What a saved month leaves to the next one, by its employees. */
export type PayrollMonthEnd = Pick<
  z.output<typeof savedRecordSchema>,
  'monthEndBasesMinor' | 'leftOverExtrasMinor'
>;

/**
 * The parameters are those of the moment of saving, so the stored amounts can differ from a result
 * shown earlier. The title is trimmed first: spaces alone fail, and 200 characters pass.
 */
export const bordroKaydet = defineProcedure({
  name: 'bordro.kaydet',
  description: 'Hesabı güncel parametrelerle yeniden yapar ve kaydeder. Yapılamayan hesabı kaydetmez.',
  input: z.object({
    companyId: orNone(idSchema),
    calculation: payrollCalculationSchema,
    title: z
      .string()
      .trim()
      .min(1, 'Kayıt için bir başlık yazın.')
      .max(200, 'Başlık en fazla 200 karakter olabilir.'),
    note: optionalText(1000),
  }),
  output: savedRecordSchema,
  permission: 'create',
  ...write,
});

/**
 * The filters are independent and each may be left out. Rows come without `input`, which only
 * `bordroKayit` returns.
 */
export const bordroListe = defineProcedure({
  name: 'bordro.liste',
  description: 'Kayıtlı bordro hesaplarını en yenisinden başlayarak listeler.',
  input: z.object({
    companyId: idSchema.optional(),
    kind: z.enum(PAYROLL_KINDS).optional(),
    status: statusSchema.optional(),
  }),
  output: z.array(savedSummarySchema),
  ...read,
});

export const bordroKayit = defineProcedure({
  name: 'bordro.kayit',
  description: 'Kayıtlı bir bordro hesabını girdileriyle verir.',
  input: z.object({ id: idSchema }),
  output: savedRecordSchema,
  ...read,
});

/**
 * Takes no target status, as there is one direction only. The reason is required, and the answer
 * is the short form without the input.
 */
export const bordroArsivle = defineProcedure({
  name: 'bordro.arsivle',
  description: 'Kayıtlı bir bordro hesabını gerekçeyle arşive alır.',
  input: z.object({ id: idSchema, version: versionSchema, reason: reasonSchema }),
  output: savedSummarySchema,
  permission: 'edit',
  ...write,
});

/**
 * The period matters while reading, because it decides which employees are returned. The company
 * is optional and serves to find what its saved payroll of the previous month left over. Check
 * `status` first: a cancelled pick has no rows. `skippedRows` is a count, so a shorter list
 * doesn't go unnoticed.
 */
export const bordroTopluDosyaOku = defineProcedure({
  name: 'bordro.topluDosyaOku',
  description: 'Bir personel listesi seçtirir ve o ay çalışanların satırlarını okur; hiçbir şey kaydetmez.',
  input: z.object({
    period: monthSchema,
    /** Whose saved payroll of the month before may have left something to this one. */
    companyId: orNone(idSchema),
  }),
  output: z.discriminatedUnion('status', [
    z.object({ status: z.literal('iptal') }),
    z.object({
      status: z.literal('ok'),
      fileName: z.string(),
      rows: z.array(staffRowSchema),
      skippedRows: z.int(),
      /** Which of the list's columns make the amounts, with their sums. */
      readFrom: z.string(),
      warnings: z.array(z.string()),
    }),
  ]),
  module: 'uyum',
  permission: 'import',
});

/**
 * Has no input because it speaks of today; for the values of a given year use
 * `bordroGecmisParametreler`.
 */
export const bordroParametreDurumu = defineProcedure({
  name: 'bordro.parametreDurumu',
  description: 'Bordro hesaplarının okuduğu parametrelerin bugünkü durumunu verir.',
  input: z.object({}),
  output: parameterStatusSchema,
  ...read,
});

/**
 * Minimum wage and severance ceiling come by periods, since they can change within a year and one
 * value wouldn't do.
 */
export const bordroGecmisParametreler = defineProcedure({
  name: 'bordro.gecmisParametreler',
  description:
    'Bir yılın bordro parametrelerini ve tarifelerini, asgari ücret ile kıdem tavanının dönemlerini verir.',
  input: z.object({ year: yilSchema }),
  output: historicParametersSchema,
  ...read,
});

/**
 * A new procedure has to be listed here as well; `as const` keeps the precise type of each entry.
 */
export const hesapContracts = [
  bordroBrutNet,
  bordroNetBrut,
  bordroYillik,
  bordroToplu,
  bordroKidemIhbar,
  bordroTesvik,
  bordroIscilik,
  bordroKaydet,
  bordroListe,
  bordroKayit,
  bordroArsivle,
  bordroTopluDosyaOku,
  bordroParametreDurumu,
  bordroGecmisParametreler,
] as const;
