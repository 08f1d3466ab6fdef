/*
 * Sets the shape of the calls that read the NACE sections with their divisions and write a chosen
 * code to a company's card. The read needs no company; the write names one with its version and
 * answers with the whole card.
 */
import { z } from 'zod';
import { NACE_EDITIONS, NACE_SOURCES } from '../companies/nace.ts';
import { companySchema, naceCodeSchema } from './companies.ts';
import { defineProcedure } from './define.ts';
import { idSchema, versionSchema } from './fields.ts';

/**
 * Sections and divisions share these fields; a section adds its divisions.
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
 * The classification must be sent even when it is null, while the file may be left out. Replacing
 * a code from a stronger source has to be asked for expressly, as the flag is false by default.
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

export const sektorContracts = [sektorNaceListesi, sektorNaceOnayla] as const;
