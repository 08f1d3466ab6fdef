/*
 * Defines listing and creating a company's fiscal periods, with one record schema as the result of
 * both. A period is described by its year and its length in months, so a year can also hold
 * interim periods.
 */
import { z } from 'zod';
import { FISCAL_PERIOD_STATUSES, FULL_YEAR_MONTHS } from '../periods/periods.ts';
import { defineProcedure } from './define.ts';
import { idSchema, isoDateSchema, optionalText, recordMetaSchema, yilSchema } from './fields.ts';

/**
 * Spreading the shape of recordMetaSchema puts its fields directly on the period instead of
 * nesting them.
 */
export const fiscalPeriodSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  year: z.int(),
  interimMonths: z.int(),
  label: z.string(),
  startDate: z.string(),
  endDate: z.string(),
  status: z.enum(FISCAL_PERIOD_STATUSES),
  ...recordMetaSchema.shape,
});
export type FiscalPeriod = z.output<typeof fiscalPeriodSchema>;

/**
 * Archived periods are left out unless the caller asks for them, since the flag defaults to false.
 */
export const periodsList = defineProcedure({
  name: 'periods.list',
  description: 'Şirketin mali dönemlerini yeniden eskiye listeler. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, includeArchived: z.boolean().default(false) }),
  output: z.array(fiscalPeriodSchema),
  permission: 'read',
});

/**
 * The length runs from 1 to FULL_YEAR_MONTHS, both included, so 0 is refused. Both dates may be
 * omitted or null, yet the returned record must have them, so they have to be filled in before the
 * answer.
 */
export const periodsCreate = defineProcedure({
  name: 'periods.create',
  description:
    'Şirkete mali dönem ekler. Aynı yıl ve uzunlukta ikinci dönem açılamaz; arşivdeki şirkete dönem eklenemez.',
  input: z.object({
    companyId: idSchema,
    year: yilSchema,
    interimMonths: z
      .int()
      .min(1, 'Dönem en az 1 aylık olabilir.')
      .max(FULL_YEAR_MONTHS, 'Dönem en fazla 12 aylık olabilir.'),
    label: optionalText(60),
    startDate: isoDateSchema.nullish(),
    endDate: isoDateSchema.nullish(),
  }),
  output: fiscalPeriodSchema,
  permission: 'create',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Dönem tanımı muhasebe tutarını değiştirmez.',
});

export const periodContracts = [periodsList, periodsCreate] as const;
