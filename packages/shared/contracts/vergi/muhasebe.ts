import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, orNone, versionSchema } from '../fields.ts';

const preferencesSchema = z.object({
  secimler: z.record(z.string(), z.string()),
  /** None while the company has never saved a choice. */
  version: z.int().nullable(),
});

// Payroll, closing and the decision tools show the same card, so the two belong to no module.
export const muhasebeTercihler = defineProcedure({
  name: 'muhasebe.tercihler',
  description: 'Şirketin önerilen muhasebe kayıtlarındaki hesap tercihlerini verir.',
  input: z.object({ companyId: idSchema }),
  output: preferencesSchema,
  permission: 'read',
});

export const muhasebeTercihKaydet = defineProcedure({
  name: 'muhasebe.tercihKaydet',
  description: 'Önerilen muhasebe kayıtlarındaki bir hesap tercihini şirket için kaydeder.',
  input: z.object({
    companyId: idSchema,
    key: z.string().max(60),
    value: z.string().max(60),
    version: orNone(versionSchema),
  }),
  output: preferencesSchema,
  permission: 'edit',
  audit: true,
  periodExempt: 'Tercih bir döneme ait değildir; deftere kayıt yapmaz.',
});

export const muhasebeContracts = [muhasebeTercihler, muhasebeTercihKaydet] as const;
