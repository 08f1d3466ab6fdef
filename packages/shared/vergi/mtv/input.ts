import { z } from 'zod';
import { zeroMinor } from '../../contracts/amounts.ts';
import { optionalDate, orNone, yilSchema } from '../../contracts/fields.ts';
import { MTV_SON_SATIR, MTV_TARIFELERI } from '../../parametre/mtv-tariffs.ts';
import { flag, kindSchema } from '../hesap/inputs.ts';

export const TASIT_TURU_ADLARI = {
  otomobil: 'Otomobil, kaptıkaçtı, arazi taşıtı',
  motosiklet: 'Motosiklet',
  karaTasiti: 'Minibüs, panel van, otobüs, kamyon',
  havaTasiti: 'Uçak ve helikopter',
} as const;

export const tescilYili = (tarih: string): number => Number(tarih.slice(0, 'YYYY'.length));

export const mtvInputSchema = z
  .object({
    tur: kindSchema(TASIT_TURU_ADLARI),
    hesapYili: yilSchema,
    modelYili: yilSchema,
    silindirHacmi: z.int().min(0).max(30_000).default(0),
    tasitDegeriMinor: zeroMinor,
    /** Of the first registration; it decides over `tescil2018Sonrasi`. */
    tescilTarihi: optionalDate,
    tescil2018Sonrasi: z.boolean().default(true),
    /** The row in which a car was first registered, where the ledger lacks the limits of that day. */
    tescilSatiri: orNone(z.int().min(1).max(MTV_TARIFELERI.I.satirSayisi)),
    satirNo: z.int().min(1).max(MTV_SON_SATIR).default(1),
    elektrikli: flag,
    motorGucuKw: z.number().min(0).max(5000).default(0),
    /** In per cent. */
    engellilikOrani: z.int().min(0).max(100).default(0),
    ozelTertibatli: flag,
  })
  // Next year's models are sold from autumn on.
  .refine(({ hesapYili, modelYili }) => modelYili <= hesapYili + 1, {
    path: ['modelYili'],
    message: 'Model yılı hesap yılından en çok bir yıl sonra olabilir.',
  })
  .refine(({ hesapYili, tescilTarihi }) => !tescilTarihi || tescilYili(tescilTarihi) <= hesapYili, {
    path: ['tescilTarihi'],
    message: 'Taşıt hesap yılından sonra tescil edilmişse o yıl vergisi doğmaz.',
  });
export type MtvInput = z.output<typeof mtvInputSchema>;
