// What the R&D staff's month comes to: the time that counts, the quotas, and the incentive on a wage.
import { z } from 'zod';
import { FIGURE_STATUSES } from '../../../money/figure.ts';
import { QUOTA_STATUSES } from '../../../tesvik/personel/quota.ts';
import { ARGE_PATHWAYS, ARGE_ROLES, ARGE_TIME_CATEGORIES } from '../../../tesvik/personel/records.ts';
import { REMOTE_GROUPS, REMOTE_SOURCES, REMOTE_VERSION_GROUPS } from '../../../tesvik/personel/remote.ts';
import { ARGE_ISSUE_SEVERITIES } from '../../../tesvik/personel/time.ts';
import { wageIncentiveSchema } from '../../../tesvik/personel/wage.ts';
import { figureDtoSchema } from '../../../wire/figure-dto.ts';
import { minorSchema, nullableMinor } from '../../amounts.ts';
import { taxedEmployee } from '../../bordro/inputs.ts';
import { defineProcedure } from '../../define.ts';
import { idSchema, monthSchema, nullableText, optionalText, orNone, recordMetaSchema } from '../../fields.ts';
import { issueAt } from '../../rules/issue-at.ts';
import { companyInput, nullableInt, recordStatusSchema, SUPPORT_WRITE } from '../records.ts';
import {
  argeBordroDurumDegistir,
  argeBordroDurumKaydet,
  argeBordroGorevKaydet,
  argeBordroGunKaydet,
  argeBordroGunler,
  argeBordroKisi,
  argeBordroPersonel,
  argeBordroPersonelKaydet,
} from './records.ts';

const READ = { permission: 'read', module: 'tesvik' } as const;
const texts = z.array(z.string());
/**
 * Minute totals are sent as strings, unlike the whole numbers in the daily cells. Convert them
 * before adding: "480" + "60" gives "48060", not 540.
 */
const minutes = z.string();
/**
 * Where a page begins, counted in rows from 0. With 50 rows a page, the third page of the matrix
 * starts at 100. Leaving it out gives the first page.
 */
const offset = z.int().min(0).default(0);

/** A page of the matrix: each row brings a whole month of days. */
export const MOST_MATRIX_ROWS = 50;

/**
 * Zero is accepted as a stated number. The inputs wrap this in orNone, so an unknown headcount
 * stays different from a headcount of 0.
 */
const headcount = z
  .int('Toplam personel sayısı 0 ile 1000000 arasında tam sayı olmalıdır.')
  .min(0)
  .max(1_000_000);

/**
 * The ratio may be null while source and note are required, so a missing ratio still comes with an
 * explanation to show.
 */
const groupRatio = z.object({ ratio: nullableText, source: z.enum(REMOTE_SOURCES), note: z.string() });
const minutesBy = z.array(z.object({ id: z.string(), label: z.string(), minutes }));

/**
 * One person's month. A role can change within it, so `segments` gives each stretch with its own
 * role, and the single `role` above is not enough for judging a given day. In `coverage` either
 * bound may be null; show that as unknown and not as 0. The full-time equivalent is a figure with
 * its own status, not a bare number.
 */
export const argeMatrisSatiri = z.object({
  personnelId: z.string(),
  personRef: z.string(),
  displayName: nullableText,
  pathway: z.enum(ARGE_PATHWAYS),
  /** Of the status period in force. */
  role: z.enum(ARGE_ROLES).nullable(),
  segments: z.array(
    z.object({ from: z.string(), to: z.string(), days: z.int(), role: z.enum(ARGE_ROLES).nullable() }),
  ),
  gaps: texts,
  days: z.array(
    z.object({
      date: z.string(),
      normal: z.int(),
      overtime: z.int(),
      categories: z.array(z.enum(ARGE_TIME_CATEGORIES)),
    }),
  ),
  issues: z.array(
    z.object({ severity: z.enum(ARGE_ISSUE_SEVERITIES), date: nullableText, message: z.string() }),
  ),
  time: z.object({
    covered: minutes,
    remoteCandidate: minutes,
    remoteCovered: minutes,
    remoteExcess: minutes,
    unverified: minutes,
    outOfScope: minutes,
    byCategory: minutesBy,
    byProject: minutesBy,
    byWorkplace: minutesBy,
  }),
  coverage: z.object({
    lower: nullableText,
    upper: nullableText,
    coveredMinutes: minutes,
    denominatorMinutes: minutes,
    unverifiedMinutes: minutes,
  }),
  fullTimeEquivalent: figureDtoSchema,
});
export type ArgeMatrisSatiri = z.output<typeof argeMatrisSatiri>;

/**
 * Only `rows` is paged; adding up the rows of one page does not give the month's result for a
 * larger staff. The quota comes separately for each pathway, and its excess and smallFirm may be
 * null when they cannot be told. totalPersonnelCount is sent by the caller and may be left out.
 */
export const argeBordroMatris = defineProcedure({
  ...READ,
  name: 'argeBordro.matris',
  description:
    'Ar-Ge personelinin bir aydaki sürelerini gün gün, teşvike giren payı, uzaktan çalışma sınırı ve destek personeli kotasıyla verir.',
  input: z.object({ ...companyInput, period: monthSchema, totalPersonnelCount: orNone(headcount), offset }),
  output: z.object({
    period: z.string(),
    rows: z.array(argeMatrisSatiri),
    /** Of all people of the month; `rows` holds a page of them. */
    total: z.int(),
    offset: z.int(),
    remote: z.object({
      period: z.string(),
      informatics: groupRatio,
      other: groupRatio,
      versions: z.array(
        z.object({
          code: z.string(),
          group: z.enum(REMOTE_VERSION_GROUPS),
          ratio: z.string(),
          validFrom: z.string(),
          validTo: nullableText,
          basis: nullableText,
        }),
      ),
      groups: z.array(
        z.object({
          pathway: z.enum(ARGE_PATHWAYS),
          group: z.enum(REMOTE_GROUPS),
          insideMinutes: minutes,
          remoteMinutes: minutes,
          allowedRemoteMinutes: nullableText,
          coveredRemoteMinutes: minutes,
          ratio: nullableText,
        }),
      ),
    }),
    /** One for each pathway that has people in the month. */
    quotas: z.array(
      z.object({
        pathway: z.enum(ARGE_PATHWAYS),
        status: z.enum(QUOTA_STATUSES),
        ratio: figureDtoSchema,
        allowed: figureDtoSchema,
        argeDesignCount: z.int(),
        supportCount: z.int(),
        excess: nullableInt,
        smallFirm: z.boolean().nullable(),
        notes: texts,
      }),
    ),
  }),
});
export type ArgeMatrisi = z.output<typeof argeBordroMatris.output>;

/**
 * The upper limit is 31 whatever the month, so 31 days for February pass this check.
 */
const DAYS = 'Gün sayısı 0 ile 31 arasında tam sayı olmalıdır.';
/**
 * Leaves room for "not answered", which the calculation has to keep apart from a no.
 */
const yesNo = orNone(z.boolean());

/**
 * Shared by the trial calculation and the saved one, so both accept the same facts and a new field
 * is added once. `manufacturing` is the exception among the yes/no fields: left out, it counts as
 * false and not as unknown.
 */
const incentiveFields = {
  ...companyInput,
  personnelId: idSchema,
  period: monthSchema,
  grossMinor: minorSchema,
  /** Paid on top of the gross wage. */
  overtimeMinor: nullableMinor,
  coveredWageMinor: nullableMinor,
  ...taxedEmployee,
  days: orNone(z.int(DAYS).min(0, DAYS).max(31, DAYS)),
  totalPersonnelCount: orNone(headcount),
  manufacturing: z.boolean().default(false),
  noPremiumDebt: yesNo,
  documentOnTime: yesNo,
  premiumPaid: yesNo,
  actuallyWorking: yesNo,
  generalDiscountApplies: yesNo,
};

/**
 * Names just the two fields the check reads. The parsed inputs of both procedures fit it, although
 * the saved one also has a reason.
 */
interface Wages {
  grossMinor: number;
  /**
   * Null means no covered wage was stated, which is different from 0.
   */
  coveredWageMinor: number | null;
}
/**
 * Kept as a named function so that calculating and saving refuse the same wages.
 */
function checkWages({ grossMinor, coveredWageMinor }: Wages, issues: z.RefinementCtx): void {
  // Equal amounts pass. Overtime is not added to the limit: with a gross of 5000000, overtime of
  // 200000 and a covered wage of 5100000, the input is refused, although gross and overtime make
  // 5200000. The null test comes first because a missing amount has nothing to compare.
  if (coveredWageMinor !== null && coveredWageMinor > grossMinor)
    issueAt(issues, ['coveredWageMinor'], 'Kapsanan ücret brüt ücreti aşamaz.');
}

/**
 * Adds to the wage calculation what lies outside it: the person's code, the overall status, the
 * quota notes and any grants. allocatedMinor may be null inside an item, so a grant can be listed
 * without an amount and a sum over the items may be incomplete.
 */
export const argeTesvikSonucu = wageIncentiveSchema.extend({
  personRef: z.string(),
  /** Of this result: the less sure of the two incentives. */
  status: z.enum(FIGURE_STATUSES),
  /** What the quota of support staff means for this person. */
  quotaNotes: texts,
  grant: z.object({
    allocated: z.boolean(),
    items: z.array(
      z.object({
        supportId: z.string(),
        supportTitle: z.string(),
        benefitKind: z.string(),
        allocatedMinor: nullableInt,
      }),
    ),
    message: z.string(),
  }),
});
export type ArgeTesvikSonucu = z.output<typeof argeTesvikSonucu>;

/**
 * Needs only the read permission because nothing is stored; to keep a result, send the same fields
 * to argeBordroHesapKaydet.
 */
export const argeBordroUcretTesvik = defineProcedure({
  ...READ,
  name: 'argeBordro.ucretTesvik',
  description:
    'Bir personelin bir aylık ücretinde terkin edilecek gelir vergisini ve 05746 prim desteğini iki ayrı sonuç olarak hesaplar; kayıt yazmaz.',
  input: z.object(incentiveFields).superRefine(checkWages),
  output: argeTesvikSonucu,
});

/**
 * The permission after the spread replaces the one from SUPPORT_WRITE. Sending the same month
 * twice is allowed and may leave two results, so a repeated request is not harmless. The answer
 * has no amounts, just the id and version.
 */
export const argeBordroHesapKaydet = defineProcedure({
  ...SUPPORT_WRITE,
  permission: 'create',
  name: 'argeBordro.hesapKaydet',
  description: 'Ücret teşviki hesabını bugünkü sonucuyla saklar. Aynı ay için birden çok hesap saklanabilir.',
  input: z.object({ ...incentiveFields, reason: optionalText(500) }).superRefine(checkWages),
  output: z.object({ id: z.string(), version: z.int() }),
  auditFields: ['companyId', 'personnelId', 'period'],
});

/**
 * Page size for the saved results: the second page starts at offset 200.
 */
export const MOST_RUNS = 200;

/**
 * Without a period it covers all months. Several results can stand for one person and month, so
 * leave out rows with isReplaced before adding up amounts, or the month counts twice. The amounts
 * other than the gross wage may be null, and resultStatus tells how far a row can be relied on.
 */
export const argeBordroHesaplar = defineProcedure({
  ...READ,
  name: 'argeBordro.hesaplar',
  description: 'Saklanan ücret teşviki hesaplarını, en yeni ay önde, sayfa sayfa verir.',
  input: z.object({
    ...companyInput,
    period: monthSchema.optional(),
    includeArchived: z.boolean().default(false),
    offset,
  }),
  output: z.object({
    runs: z.array(
      recordMetaSchema.extend({
        id: z.string(),
        companyId: z.string(),
        status: recordStatusSchema,
        personnelId: z.string(),
        personRef: z.string(),
        periodKey: z.string(),
        pathway: z.enum(ARGE_PATHWAYS),
        grossMinor: z.int(),
        coveredWageMinor: nullableInt,
        cappedWageMinor: nullableInt,
        taxBasisMinor: nullableInt,
        withholdingMinor: nullableInt,
        sgkSupportMinor: nullableInt,
        resultStatus: z.enum(FIGURE_STATUSES),
        /** A later result of the same person and month counts in its place. */
        isReplaced: z.boolean(),
      }),
    ),
    /** Saved results that no longer hold. */
    attention: z.array(z.string()),
    total: z.int(),
    offset: z.int(),
  }),
});

/**
 * Joins the eight procedures on staff records with the four defined here. `as const` keeps it a
 * fixed tuple, so each entry retains its own input and output types.
 */
export const argeBordroContracts = [
  argeBordroPersonel,
  argeBordroKisi,
  argeBordroGunler,
  argeBordroMatris,
  argeBordroUcretTesvik,
  argeBordroHesaplar,
  argeBordroPersonelKaydet,
  argeBordroDurumKaydet,
  argeBordroGorevKaydet,
  argeBordroGunKaydet,
  argeBordroHesapKaydet,
  argeBordroDurumDegistir,
] as const;
