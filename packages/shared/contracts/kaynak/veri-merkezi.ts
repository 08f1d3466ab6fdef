/*
 * Declares the contract behind a period's data overview: which data is there, where it came from
 * and what the user can do about gaps. One call takes a company and a period and returns rows with
 * their actions, plus a summary of counts over them.
 */
import { z } from 'zod';
import { dugumDurumuSchema } from '../beyanname/turetme.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';

/**
 * turetme and lockedReason are optional, so they are left out when they don't apply, whereas
 * updatedAt and sourceLabel must be present and may be null. Action params are text to text: a
 * numeric id has to be sent as a string.
 */
const rowSchema = z.object({
  key: z.string(),
  title: z.string(),
  description: z.string(),
  /** Only what users supply ("kaynak") is counted. */
  category: z.enum(['kaynak', 'turetilen', 'baglanti']),
  status: z.enum(['var', 'kismi', 'eksik']),
  detail: z.string(),
  updatedAt: nullableText,
  sourceLabel: nullableText,
  actions: z.array(
    z.object({
      kind: z.enum(['dosya', 'program', 'yedek', 'elle', 'ekran', 'aktarim', 'analiz']),
      label: z.string(),
      route: z.string(),
      params: z.record(z.string(), z.string()).optional(),
    }),
  ),
  turetme: z
    .object({
      durum: dugumDurumuSchema.shape.durum,
      metin: z.string(),
      yenidenDene: z.boolean(),
      /** The document that would take an estimate's place. */
      gerekenKaynak: nullableText,
    })
    .optional(),
  lockedReason: z.string().optional(),
});
export type VeriMerkeziSatiri = z.output<typeof rowSchema>;

/**
 * The counts are whole numbers that the schema doesn't check against rows, so whoever builds the
 * view must keep the two in step.
 */
const viewSchema = z.object({
  companyId: z.string(),
  periodId: z.string(),
  periodLabel: z.string(),
  rows: z.array(rowSchema),
  summary: z.object({
    total: z.int(),
    ready: z.int(),
    partial: z.int(),
    missing: z.int(),
    locked: z.int(),
    empty: z.boolean(),
  }),
});
export type VeriMerkezi = z.output<typeof viewSchema>;

export const veriMerkeziDurum = defineProcedure({
  name: 'veriMerkezi.durum',
  description:
    'Dönemin hangi verilerinin bulunduğunu, nereden geldiğini ve eksiklerin nasıl tamamlanacağını verir. Hiçbir kaydı değiştirmez.',
  input: z.object({ companyId: idSchema, periodId: idSchema }),
  output: viewSchema,
  permission: 'read',
});
