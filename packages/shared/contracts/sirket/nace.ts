/*
 * Covers the choice of a company's sector code: the list to pick from, a suggestion read from a
 * tax return, and the confirmation that writes a code to the card. Suggesting changes nothing; the
 * user's acceptance goes through sektorNaceOnayla, which returns the updated card.
 */
import { z } from 'zod';
import { NACE_EDITIONS, NACE_SOURCES } from '../../sirket/companies/nace.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, versionSchema } from '../fields.ts';
import { companySchema, naceCodeSchema } from './companies.ts';

/**
 * A plain object of schemas, so it can be spread into a section and also wrapped as a division.
 */
const named = { code: z.string(), name: z.string() };

export const sektorNaceListesi = defineProcedure({
  name: 'sektor.naceListesi',
  description: 'NACE Rev. 2 kısımlarını ve bölümlerini getirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    sections: z.array(z.object({ ...named, divisions: z.array(z.object(named)) })).readonly(),
  }),
  permission: 'read',
});

/**
 * detail must not be blank, and classification has to be sent even when it is null.
 * oncelikliKaynagiDegistir is false unless given, so replacing a code from a stronger source takes
 * an explicit second consent.
 */
export const sektorNaceOnayla = defineProcedure({
  name: 'sektor.naceOnayla',
  description:
    'Belgeden ya da programdan okunan NACE kodunu kaynağıyla şirket kartına yazar. Daha güçlü bir kaynakla onaylı kodun yerine ancak ayrıca onaylanırsa geçer.',
  input: z.object({
    companyId: idSchema,
    version: versionSchema,
    naceCode: naceCodeSchema,
    source: z.enum(NACE_SOURCES),
    detail: z.string().trim().min(1).max(300),
    classification: z.enum(NACE_EDITIONS).nullable(),
    /** The uploaded document that showed the code. */
    fileId: idSchema.nullish(),
    oncelikliKaynagiDegistir: z.boolean().default(false),
  }),
  output: companySchema,
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Şirket kartı bir tanımdır; muhasebe tutarını değiştirmez.',
});

/**
 * code is a plain string here; its form is checked by naceCodeSchema when it is confirmed. A text
 * in priorityConflict is the cue to ask the user before sending oncelikliKaynagiDegistir as true.
 */
export const naceSuggestionSchema = z.object({
  code: z.string(),
  name: nullableText,
  divisionName: nullableText,
  evidence: nullableText,
  source: z.enum(NACE_SOURCES),
  sourceLabel: z.string(),
  detail: z.string(),
  classification: z.enum(NACE_EDITIONS).nullable(),
  classificationLabel: z.string(),
  confidence: z.enum(['yuksek', 'orta', 'dusuk']),
  confidenceLabel: z.string(),
  warnings: z.array(z.string()).readonly(),
  fileId: nullableText,
  mapping: z
    .object({ status: z.enum(['eslesti', 'birden_cok', 'eslesme_yok']), message: z.string() })
    .nullable(),
  /** Why the card's present code should not give way without a further confirmation. */
  priorityConflict: nullableText,
});

/**
 * The input names only the run, so the answer carries the companyId that the confirmation needs.
 * suggestion can be null, and reason then explains it.
 */
export const sektorBeyannameNaceOnerisi = defineProcedure({
  name: 'sektor.beyannameNaceOnerisi',
  description:
    'Bir analiz çalıştırmasının beyannamesinde okunan faaliyet kodunu şirket kartı için önerir. Hiçbir kaydı değiştirmez.',
  input: z.object({ runId: idSchema }),
  output: z.object({
    available: z.boolean(),
    /** Why there is no suggestion. */
    reason: nullableText,
    companyId: z.string(),
    suggestion: naceSuggestionSchema.nullable(),
  }),
  permission: 'read',
});

export const sektorContracts = [sektorNaceListesi, sektorNaceOnayla, sektorBeyannameNaceOnerisi] as const;
