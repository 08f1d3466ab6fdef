/*
 * Describes an analysis run and the procedure that lists a company's runs, optionally for one
 * screen. The run schema and the read settings are exported for the other compliance contracts, so
 * a change to either reaches them too.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/**
 * The one source for both the type and the input check, so a screen added here is accepted by
 * both.
 */
export const UYUM_SCREENS = ['uyum-testleri', 'vergi-riski', 'beyanname'] as const;
export type UyumScreen = (typeof UYUM_SCREENS)[number];

/**
 * The const assertion keeps 'read' and 'uyum' as literal types after spreading.
 */
export const READING_UYUM = { permission: 'read', module: 'uyum' } as const;

/** A completed analysis run, as it heads the compliance screens and reports. */
export const uyumRunSchema = z.object({
  id: z.string(),
  companyId: z.string(),
  periodId: z.string(),
  periodLabel: z.string(),
  runNo: z.int(),
  startedAt: z.string(),
  finishedAt: nullableText,
  warningsAccepted: z.boolean(),
  trialBalanceId: z.string(),
  periodEndDate: z.string(),
  parameterSource: z.enum(['varsayilan', 'tablo']).nullable(),
  parameterUnverified: z.int().nullable(),
  hasDeclaration: z.boolean(),
});
export type UyumRun = z.output<typeof uyumRunSchema>;

/**
 * Leaving ekran out is valid and names no screen.
 */
export const uyumCalistirmalar = defineProcedure({
  name: 'uyum.calistirmalar',
  description:
    'Şirketin uyum ekranlarında gösterilebilen tamamlanmış analiz çalıştırmalarını, yenisi önde verir.',
  input: z.object({ companyId: idSchema, ekran: z.enum(UYUM_SCREENS).optional() }),
  output: z.array(uyumRunSchema),
  ...READING_UYUM,
});
