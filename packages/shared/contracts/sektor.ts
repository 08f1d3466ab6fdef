import { z } from 'zod';
import { defineProcedure } from './define.ts';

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

export const sektorContracts = [sektorNaceListesi] as const;
