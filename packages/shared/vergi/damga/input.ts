/*
 * Describes and checks the input of the stamp duty calculation. Paper codes come from the list of
 * papers, so one added there is accepted here, too.
 */
import { z } from 'zod';
import { minorSchema, nullableMinor, zeroMinor } from '../../contracts/amounts.ts';
import { isoDateSchema } from '../../contracts/fields.ts';
import { rowsOf } from '../hesap/inputs.ts';
import { DAMGA_KAGITLARI } from './papers.ts';

export const damgaInputSchema = z.object({
  hesapTarihi: isoDateSchema,
  kagitKodu: z.enum(DAMGA_KAGITLARI.map(({ kod }) => kod)),
  tutarMinor: zeroMinor,
  nushaSayisi: z.int().min(1).max(1000).default(1),
  /** For wages; none takes the ledger's. */
  asgariUcretBrutMinor: nullableMinor,
  senaryoTutarlariMinor: rowsOf(minorSchema, 'senaryo tutarı', 10, 0).default([]),
});
/**
 * The type after parsing, with defaults filled in: one copy and no scenarios.
 */
export type DamgaInput = z.output<typeof damgaInputSchema>;
