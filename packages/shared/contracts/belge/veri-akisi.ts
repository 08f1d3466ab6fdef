import { z } from 'zod';
import { periodKeySchema } from '../../belge/imports/import-runs.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone, recordMetaSchema } from '../fields.ts';
import { veriAkisiIslemContracts } from './veri-akisi-islem.ts';

const LONGEST_DRAFT = 500_000;

/** Each user has one open draft of a wizard for a company and a period; none stands for "without one". */
const draftPlace = {
  wizardKey: z.string().min(1).max(120),
  companyId: orNone(idSchema),
  periodKey: orNone(periodKeySchema),
};

export const wizardDraftSchema = z.object({
  id: z.string(),
  wizardKey: z.string(),
  companyId: z.string().nullable(),
  periodKey: z.string().nullable(),
  step: z.int(),
  payloadJson: z.string(),
  status: z.enum(['etkin', 'arsiv']),
  ...recordMetaSchema.shape,
});

export const veriAkisiTaslakBul = defineProcedure({
  name: 'veriAkisi.taslakBul',
  description: 'Kullanıcının bir sihirbazda yarım bıraktığı girişi getirir. Hiçbir kaydı değiştirmez.',
  input: z.object(draftPlace),
  output: wizardDraftSchema.nullable(),
  permission: 'read',
});

/** Not audited: an entry on its way is no record yet, and it is kept every few moments. */
export const veriAkisiTaslakSakla = defineProcedure({
  name: 'veriAkisi.taslakSakla',
  description: 'Sihirbazdaki yarım girişi kullanıcının kendisi için saklar; öncekinin yerine geçer.',
  input: z.object({ ...draftPlace, step: z.int().min(0), payloadJson: z.string().max(LONGEST_DRAFT) }),
  output: wizardDraftSchema,
  permission: 'read',
});

export const veriAkisiTaslakKapat = defineProcedure({
  name: 'veriAkisi.taslakKapat',
  description: 'Yarım girişi kapatır; sihirbaz bir daha onu önermez.',
  input: z.object({ id: idSchema }),
  output: wizardDraftSchema,
  permission: 'read',
});

export const veriAkisiContracts = [
  veriAkisiTaslakBul,
  veriAkisiTaslakSakla,
  veriAkisiTaslakKapat,
  ...veriAkisiIslemContracts,
] as const;
