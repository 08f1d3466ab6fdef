/*
 * Holds the contracts for a company's fiscal periods and for the closing of single months. These
 * are two separate locks: a period is closed and reopened by its id through its status, a month by
 * company and month through a lock record. A month inside a closed period counts as closed with it
 * and cannot be reopened alone, so a screen that shows what is closed needs both periodsLocks and
 * periodsClosed.
 */
import { z } from 'zod';
import { BOOK_TYPE_CODES } from '../../sirket/companies/book-types.ts';
import { FISCAL_PERIOD_STATUSES, FULL_YEAR_MONTHS } from '../../sirket/periods/periods.ts';
import { defineProcedure } from '../define.ts';
import {
  idSchema,
  isoDateSchema,
  monthSchema,
  optionalText,
  reasonSchema,
  recordMetaSchema,
  versionSchema,
  yilSchema,
} from '../fields.ts';

/**
 * The same schema answers the list and the writes. The three optional fields are filled by the
 * list alone, so undefined means "not told" and must not be read as false.
 */
export const fiscalPeriodSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  year: z.int(),
  interimMonths: z.int(),
  label: z.string(),
  startDate: z.string(),
  endDate: z.string(),
  fiscalYearEnd: z.string().nullable(),
  status: z.enum(FISCAL_PERIOD_STATUSES),
  /** What its records say of how its books were kept. Only the list tells; where they say nothing, the company's card does. */
  bookType: z.enum(BOOK_TYPE_CODES).optional(),
  /** It has an analysis, or a summary of its single-entry book. Only the list tells. */
  analysed: z.boolean().optional(),
  /** Its books go on with the income of the months before. Only the list tells. */
  goesOn: z.boolean().optional(),
  ...recordMetaSchema.shape,
});
export type FiscalPeriod = z.output<typeof fiscalPeriodSchema>;

export const periodsList = defineProcedure({
  name: 'periods.list',
  description: 'Şirketin mali dönemlerini yeniden eskiye listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, includeArchived: z.boolean().default(false) }),
  output: z.array(fiscalPeriodSchema),
  permission: 'read',
});

/**
 * Spread into creation and update, so the label and the year end follow the same rules in both.
 */
const periodDays = {
  label: optionalText(60),
  /** Left out where the company's periods tell it. */
  fiscalYearEnd: isoDateSchema.nullish(),
};

/**
 * interimMonths runs from 1 to a full year. The first and last day may be left out here, whereas
 * an update must send both.
 */
export const periodsCreate = defineProcedure({
  name: 'periods.create',
  description:
    'Şirkete mali dönem ekler. Aynı günler için ikinci dönem açılamaz; arşivdeki şirkete dönem eklenemez.',
  input: z.object({
    companyId: idSchema,
    year: yilSchema,
    interimMonths: z
      .int()
      .min(1, 'Dönem en az 1 aylık olabilir.')
      .max(FULL_YEAR_MONTHS, 'Dönem en fazla 12 aylık olabilir.'),
    startDate: isoDateSchema.nullish(),
    endDate: isoDateSchema.nullish(),
    ...periodDays,
  }),
  output: fiscalPeriodSchema,
  permission: 'create',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Dönem tanımı muhasebe tutarını değiştirmez.',
});

/**
 * Replaces year and days outright, with a reason; interimMonths is not part of the input.
 */
export const periodsUpdate = defineProcedure({
  name: 'periods.update',
  description:
    'Açık bir mali dönemin adını, günlerini ve mali yılının son gününü düzeltir. Eski ve yeni günlerinde kapalı ay olamaz; dönemin defter kayıtları yeni günlerin dışında kalamaz.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    year: yilSchema,
    startDate: isoDateSchema,
    endDate: isoDateSchema,
    ...periodDays,
    reason: reasonSchema,
  }),
  output: fiscalPeriodSchema,
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  // The input id is the period's, not a company's, so it is handed on as periodId. It identifies
  // one period but says nothing of the new days, and closed months matter for the old and the new
  // days alike; that check is made inside the operation, as the exemption below states.
  periodId: ({ id }) => id,
  periodExempt: 'Kapalı dönem ve ay, eski ve yeni günler için işlemin içinde denetlenir.',
});

/**
 * Closing and reopening are one procedure and both ask for the 'delete' permission, while
 * correcting a period needs only 'edit'.
 */
export const periodsSetStatus = defineProcedure({
  name: 'periods.setStatus',
  description:
    'Mali dönemi kapatır ya da yeniden açar. Kapalı dönemin aylarına kayıt girilmez, kayıtları değiştirilmez.',
  input: z.object({
    id: idSchema,
    version: versionSchema,
    status: z.enum(['acik', 'kapali']),
    reason: reasonSchema,
  }),
  output: fiscalPeriodSchema,
  permission: 'delete',
  module: 'yonetim',
  audit: true,
  // The period named here may be the closed one that is to be reopened, hence the exemption: a
  // check for closed months would block the only way to open it.
  periodId: ({ id }) => id,
  periodExempt: 'Kapanmış dönemi yeniden açan işlem kapalı aya takılmamalıdır.',
});

/** A month that was ever closed, with its latest closing and its latest reopening. */
export const periodLockSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  month: z.string(),
  closed: z.boolean(),
  reason: z.string().nullable(),
  closedBy: z.string().nullable(),
  closedAt: z.string().nullable(),
  reopenedBy: z.string().nullable(),
  reopenedAt: z.string().nullable(),
  reopenReason: z.string().nullable(),
  ...recordMetaSchema.shape,
});
/**
 * Takes a year and no company, so one call covers the companies the user can reach. A month
 * without a record was never closed; a record with closed false was reopened.
 */
export const periodsLocks = defineProcedure({
  name: 'periods.locks',
  description:
    'Kullanıcının eriştiği şirketlerin bir yıldaki ay kapanışlarını getirir. Hiçbir kaydı değiştirmez.',
  input: z.object({ year: yilSchema }),
  output: z.array(periodLockSchema),
  permission: 'read',
});

/**
 * Returns periods that touch the year, not just those named after it: one from July 2024 to June
 * 2025 belongs to the answer for 2024 and for 2025. Only the four fields needed to mark months are
 * picked, so the answer has no id with which to change a period.
 */
export const periodsClosed = defineProcedure({
  name: 'periods.closed',
  description:
    'Kullanıcının eriştiği şirketlerin bir yıla değen kapatılmış mali dönemlerini getirir; ayları onlarla birlikte kapalıdır. Hiçbir kaydı değiştirmez.',
  input: z.object({ year: yilSchema }),
  output: z.array(fiscalPeriodSchema.pick({ companyId: true, label: true, startDate: true, endDate: true })),
  permission: 'read',
});

/**
 * Names the month by company and month instead of a lock id, since a month that was never closed
 * has no lock record yet. The reason is required in both directions.
 */
const monthChange = z.object({ companyId: idSchema, month: monthSchema, reason: reasonSchema });

export const periodsCloseMonth = defineProcedure({
  name: 'periods.closeMonth',
  description: 'Şirketin bir ayını değişikliğe kapatır. Zaten kapalı ay yeniden kapatılamaz.',
  input: monthChange,
  output: periodLockSchema,
  permission: 'delete',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Kapanış kaydı muhasebe tutarını değiştirmez.',
});

/**
 * Exempt for the same reason as reopening a period. If the month lies in a closed period, that
 * period has to be opened first through periodsSetStatus.
 */
export const periodsReopenMonth = defineProcedure({
  name: 'periods.reopenMonth',
  description: 'Kapatılmış ayı yeniden açar. Kapalı mali dönemin içindeki ay tek başına açılamaz.',
  input: monthChange,
  output: periodLockSchema,
  permission: 'delete',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Kapalı ayı yeniden açan işlem kapalı aya takılmamalıdır.',
});

export const periodContracts = [
  periodsList,
  periodsCreate,
  periodsUpdate,
  periodsSetStatus,
  periodsLocks,
  periodsClosed,
  periodsCloseMonth,
  periodsReopenMonth,
] as const;
