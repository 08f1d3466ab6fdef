import { z } from 'zod';
import { VERGI_ARACLARI } from '../../vergi/tools.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, monthSchema, orNone, yilSchema } from '../fields.ts';

/** A value that the program knows and the user may take into the form. */
export const vergiOneriAlaniSchema = z.object({
  key: z.string(),
  label: z.string(),
  figure: figureDtoSchema,
});

export const vergiHesapOneriler = defineProcedure({
  name: 'vergiHesap.oneriler',
  description:
    'Programdaki veriden öneriler: son analizden ticari kâr, öz kaynak ve yabancı kaynak; teşvik belgeleri; muavin yüklemeleri; geçici vergi takvimi; önceki dönem KDV devri.',
  input: z.object({
    companyId: idSchema,
    arac: z.enum(VERGI_ARACLARI),
    yil: orNone(yilSchema),
    donem: orNone(monthSchema),
    /** The suggestions then come from this period or from none. */
    periodId: orNone(idSchema),
  }),
  output: z.object({
    run: z.object({ id: z.string(), periodLabel: z.string(), finishedAt: z.string().nullable() }).nullable(),
    /** Why something is not suggested. */
    reason: z.string().nullable(),
    alanlar: z.array(vergiOneriAlaniSchema),
    belgeler: z.array(
      z.object({
        id: z.string(),
        label: z.string(),
        yatirimaKatkiOrani: z.string(),
        vergiIndirimOrani: z.string(),
        sabitYatirimMinor: z.int(),
        rejim: z.string(),
        bolge: z.int().nullable(),
        belgeTarihi: z.string().nullable(),
      }),
    ),
    muavinler: z.array(
      z.object({
        id: z.string(),
        label: z.string(),
        periodStart: z.string().nullable(),
        periodEnd: z.string().nullable(),
      }),
    ),
    takvim: z.array(z.object({ dueDate: z.string(), title: z.string(), periodLabel: z.string().nullable() })),
    oncekiKdv: z
      .object({
        id: z.string(),
        title: z.string(),
        periodLabel: z.string(),
        devredenMinor: z.int(),
        createdAt: z.string(),
      })
      .nullable(),
    /** Only for transfer pricing: other companies, and the sub-accounts of 131, 231, 331 and 431. */
    iliskiliAdaylari: z
      .array(
        z.object({
          ad: z.string(),
          kaynak: z.enum(['sirketKarti', 'mizan']),
          hesap: z.string().nullable(),
          bakiye: figureDtoSchema.nullable(),
        }),
      )
      .optional(),
  }),
  permission: 'read',
  module: 'uyum',
});
