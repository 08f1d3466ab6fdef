/*
 * Describes how the setup wizard's progress is read and saved. Both contracts return the full
 * state, and both build on one set of progress fields, so what is saved can be read back in the
 * same shape.
 */
import { z } from 'zod';
import { SETUP_DATA_ORIGINS, SETUP_STATUSES } from '../../sirket/setup/wizard.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone } from '../fields.ts';

const progressSchema = z.object({
  step: z.int().min(0),
  origins: z.array(z.enum(SETUP_DATA_ORIGINS)),
  companyId: orNone(idSchema),
  periodId: orNone(idSchema),
  sourceIds: z.array(idSchema),
});

/**
 * version is a plain integer because 0 is a valid answer here. The first save sends that 0 back,
 * which is why the input below allows it with min(0).
 */
export const setupWizardStateSchema = z.object({
  status: z.enum(SETUP_STATUSES),
  ...progressSchema.shape,
  completedAt: z.string().nullable(),
  skippedAt: z.string().nullable(),
  updatedAt: z.string().nullable(),
  /** Of the saved progress; 0 before anything was saved. */
  version: z.int(),
});
export type SetupWizardState = z.output<typeof setupWizardStateSchema>;

export const kaynakKurulum = defineProcedure({
  name: 'kaynak.kurulum',
  description: 'Kurulum sihirbazının nerede kaldığını getirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: setupWizardStateSchema,
  permission: 'read',
});

/**
 * Sends the whole progress each time, not only the step. summary is capped at 20 lines of 500
 * characters and is empty when left out.
 */
export const kaynakKurulumKaydet = defineProcedure({
  name: 'kaynak.kurulumKaydet',
  description: 'Kurulum sihirbazının adımını, seçimlerini, ertelenmesini ya da tamamlanmasını kaydeder.',
  input: progressSchema.extend({
    version: z.int().min(0),
    /** Without one only the step is saved. */
    action: z.enum(['ertele', 'tamamla']).nullish(),
    summary: z.array(z.string().max(500)).max(20).default([]),
  }),
  output: setupWizardStateSchema,
  permission: 'create',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Sihirbazın kaldığı yer muhasebe tutarını değiştirmez.',
});

export const kurulumContracts = [kaynakKurulum, kaynakKurulumKaydet] as const;
