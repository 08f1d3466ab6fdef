/*
 * Declares the forecast procedures: offer starting points, calculate without storing, then save,
 * list, archive or restore scenarios. Running and saving spread the same `forecastFields` and
 * apply the same `checkForecastBase`, so apart from the name and note they accept the same input.
 * A save calculates again and returns the stored scenario. `savedRecord` and `statusChange` come
 * from `saved.ts` here and are not the ones of the same name in the group contracts.
 */
import { z } from 'zod';
import { FORECAST_BASES, forecastFields, forecastScenarioInputSchema } from '../../karar/tahmin/input.ts';
import { forecastResultSchema, kvSchema } from '../../karar/tahmin/result.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { checkForecastBase } from './rules/forecast-base.ts';
import {
  KARAR_READ,
  KARAR_WRITE,
  savedFilter,
  savedName,
  savedNote,
  savedRecord,
  statusChange,
} from './saved.ts';

/**
 * An unavailable base can stay in `bases` with `available` false and a `reason`, so a caller can
 * show why it can't be chosen. `varsayilanRunId` may be null, which leaves the choice of a run to
 * the user.
 */
export const kararForecastOptions = defineProcedure({
  name: 'karar.forecastOptions',
  description:
    'Tahmine temel olabilecek analiz çalıştırmalarını ve bugün geçerli kurumlar vergisi oranını verir.',
  input: z.object({ companyId: idSchema, periodId: idSchema.nullish() }),
  output: z.object({
    bases: z.array(z.object({ kind: z.enum(FORECAST_BASES), available: z.boolean(), reason: nullableText })),
    runs: z.array(
      z.object({
        runId: z.string(),
        runNo: z.int(),
        periodLabel: z.string(),
        periodYear: z.int(),
        interimMonths: z.int(),
        finishedAt: nullableText,
        label: z.string(),
      }),
    ),
    varsayilanRunId: nullableText,
    varsayilanNedeni: nullableText,
    kv: kvSchema,
  }),
  ...KARAR_READ,
});
export type ForecastOptions = z.output<typeof kararForecastOptions.output>;

/**
 * `superRefine` hands the whole object to the check, as a rule that joins several fields needs.
 * Keep the call last: fields belong in the object before it.
 */
export const kararForecastRun = defineProcedure({
  name: 'karar.forecastRun',
  description:
    'Baz yıldan ve varsayımlardan gelecek yılların gelir tablosunu ve bilançosunu tahmin eder; kayıt oluşturmaz.',
  input: z.object({ companyId: idSchema, ...forecastFields }).superRefine(checkForecastBase),
  output: forecastResultSchema,
  ...KARAR_READ,
});

/**
 * `input` and `result` are nullable independently, so a scenario lacking one of them can still be
 * listed and archived.
 */
const scenarioSchema = savedRecord.extend({
  companyId: z.string(),
  baseRunId: nullableText,
  name: z.string(),
  /** None when what was stored can no longer be read. */
  input: forecastScenarioInputSchema.nullable(),
  result: forecastResultSchema.nullable(),
  /** Why the analysis from which it starts no longer stands. */
  outdated: nullableText,
});
export type ForecastScenario = z.output<typeof scenarioSchema>;

export const forecastScenariosList = defineProcedure({
  name: 'forecastScenarios.list',
  description: 'Kayıtlı tahmin senaryolarını en yeniden başlayarak verir.',
  input: savedFilter,
  output: z.array(scenarioSchema),
  ...KARAR_READ,
});

/**
 * Asks for 'create' where the status change asks for 'edit', so the permission is written out
 * beside the shared `KARAR_WRITE`.
 */
export const forecastScenariosSave = defineProcedure({
  name: 'forecastScenarios.save',
  description: 'Tahmini yeniden hesaplayıp varsayımlarıyla saklar; gerçek bir bütçe oluşturmaz.',
  input: z
    .object({ companyId: idSchema, name: savedName, note: savedNote, ...forecastFields })
    .superRefine(checkForecastBase),
  output: scenarioSchema,
  permission: 'create',
  ...KARAR_WRITE,
});

export const forecastScenariosSetStatus = defineProcedure({
  name: 'forecastScenarios.setStatus',
  description: 'Tahmin senaryosunu arşive alır ya da yeniden etkinleştirir.',
  input: statusChange.extend({ companyId: idSchema }),
  output: scenarioSchema,
  permission: 'edit',
  ...KARAR_WRITE,
});

export const forecastContracts = [
  kararForecastOptions,
  kararForecastRun,
  forecastScenariosList,
  forecastScenariosSave,
  forecastScenariosSetStatus,
] as const;
