/*
 * Defines one read call that fetches a screen's assessment without producing its report.
 */
import { z } from 'zod';
import { executiveSummaryDtoSchema } from '../../rapor/degerlendirme/dto.ts';
import { defineProcedure } from '../define.ts';
import { reportCodeSchema, reportParamsSchema } from '../report-params.ts';

/**
 * Missing params become an empty object. The schema does not tie available to the two nullable
 * fields, so check degerlendirme for null before using it.
 */
export const degerlendirmeGetir = defineProcedure({
  name: 'degerlendirme.getir',
  description:
    'Bir ekranın genel değerlendirmesini, raporunu üretmeden getirir; değerlendirme verilemiyorsa nedenini söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({ code: reportCodeSchema, params: reportParamsSchema.default({}) }),
  output: z.object({
    available: z.boolean(),
    reason: z.string().nullable(),
    degerlendirme: executiveSummaryDtoSchema.nullable(),
  }),
  permission: 'read',
});

export const degerlendirmeContracts = [degerlendirmeGetir] as const;
