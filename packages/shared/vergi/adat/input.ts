/*
 * Describes and checks the input for an interest calculation on balances between a company and its
 * partners. The balances come either from periods typed in by hand or from an uploaded ledger, and
 * kaynak says which one counts. Each name table at the top feeds one choice field through
 * kindSchema. The object schema checks fields one at a time, then superRefine checks that the
 * chosen source has its data.
 */
import { z } from 'zod';
import { minorSchema, optionalRate } from '../../contracts/amounts.ts';
import {
  idSchema,
  isoDateSchema,
  optionalDate,
  optionalText,
  orNone,
  yilSchema,
} from '../../contracts/fields.ts';
import { issueAt } from '../../contracts/rules/issue-at.ts';
import { gunEsasiSchema, kindSchema, rowsOf } from '../hesap/inputs.ts';
import { kdvOranTuruSchema } from '../kdv/inputs.ts';

export const ADAT_KAYNAGI_ADLARI = { donemler: 'Elle girilen bakiyeler', muavin: 'Yüklenen muavin' } as const;
export const ADAT_YONU_ADLARI = {
  ortaklardanAlacak: 'Ortaklardan alacak',
  ortaklaraBorc: 'Ortaklara borç',
} as const;
export const EMSAL_KAYNAGI_ADLARI = {
  parametre: 'TCMB avans faiz oranı',
  elle: 'Elle girilen emsal oran',
} as const;

/**
 * The account code is trimmed before the pattern sees it, so " 331.01 " passes as "331.01": three
 * digits, then at most 30 more characters.
 */
export const adatInputSchema = z
  .object({
    kaynak: kindSchema(ADAT_KAYNAGI_ADLARI).default('donemler'),
    yon: kindSchema(ADAT_YONU_ADLARI),
    donemler: rowsOf(
      z.object({
        baslangic: isoDateSchema,
        bitis: isoDateSchema,
        bakiyeMinor: minorSchema,
        aciklama: optionalText(120),
      }),
      'dönem',
      400,
      0,
    ).default([]),
    muavin: orNone(
      z.object({
        /** None takes the period's current ledger. */
        batchId: orNone(idSchema),
        periodId: orNone(idSchema),
        yil: yilSchema,
        hesapGrubu: z
          .string()
          .trim()
          .regex(/^\d{3}.{0,30}$/, 'Hesap kodunu yazın (örneğin 131 ya da 331.01).'),
      }),
    ),
    emsalKaynagi: kindSchema(EMSAL_KAYNAGI_ADLARI).default('parametre'),
    yillikFaizOrani: optionalRate,
    emsalDayanagi: optionalText(300),
    gunEsasi: gunEsasiSchema.default(365),
    kdvOranTuru: kdvOranTuruSchema.default('genel'),
    hesapTarihi: optionalDate,
  })
  .superRefine(({ kaynak, donemler, muavin }, issues) => {
    // Defaults are already filled in here: input that leaves out both kaynak and donemler arrives
    // as 'donemler' with an empty list and is refused. Only the chosen source is checked, so
    // leftovers of the other one do no harm.
    if (kaynak === 'donemler' && !donemler.length) issueAt(issues, ['donemler'], 'En az bir dönem girin.');
    if (kaynak === 'muavin' && !muavin) issueAt(issues, ['muavin'], 'Muavinin yılını ve hesabını seçin.');
  });
export type AdatInput = z.output<typeof adatInputSchema>;
