import { z } from 'zod';
import { defineProcedure } from '../define.ts';

const temporaryCompanyStatusSchema = z.object({
  /** Open, and opened by the asking user. */
  acik: z.boolean(),
  companyId: z.string(),
  periodId: z.string().nullable(),
  acilisAt: z.string().nullable(),
});
export type TemporaryCompanyStatus = z.output<typeof temporaryCompanyStatusSchema>;

// Without a module none of them is ever sent to the temporary company itself: leaving it waits for its calls.

export const geciciAc = defineProcedure({
  name: 'gecici.ac',
  description:
    'Geçici şirketi kullanıcı için boş olarak açar. Önceden açık olan geçici şirket verisiyle birlikte silinir.',
  input: z.object({}),
  output: temporaryCompanyStatusSchema,
  permission: 'read',
});

export const geciciBirak = defineProcedure({
  name: 'gecici.birak',
  description: 'Geçici şirketi kapatır ve içindeki bütün veriyi siler.',
  input: z.object({}),
  output: z.object({
    silindi: z.boolean(),
    /** What is left on disk, and until when. */
    neden: z.string().nullable(),
  }),
  permission: 'read',
});

export const geciciDurum = defineProcedure({
  name: 'gecici.durum',
  description: 'Geçici şirketin kullanıcı için açık olup olmadığını söyler. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: temporaryCompanyStatusSchema,
  permission: 'read',
});

export const geciciContracts = [geciciAc, geciciBirak, geciciDurum] as const;
