import { z } from 'zod';
import {
  TAHSILAT_SOZU_ALACAK_TURLERI,
  TAHSILAT_SOZU_ASAMALARI,
  TAHSILAT_SOZU_KANALLARI,
  TAHSILAT_SOZU_PLAN_DURUMLARI,
} from '../../musteri/promises.ts';
import { positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  optionalText,
  orNone,
  recordMetaSchema,
} from '../fields.ts';
import { issueAt } from '../rules/issue-at.ts';

export const tahsilatSozuSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  musteriId: z.string().nullable(),
  unvan: z.string(),
  alacakTuru: z.enum(TAHSILAT_SOZU_ALACAK_TURLERI),
  alacakNo: z.string().nullable(),
  /** The expected collection to which the promise belongs. */
  kalemId: z.string().nullable(),
  kalemBasligi: z.string().nullable(),
  para: z.string(),
  tarih: z.string(),
  ilkTarih: z.string(),
  tarihGecmisi: z.array(
    z.object({ tarih: z.string(), degisiklik: z.string(), neden: z.string().nullable() }),
  ),
  tutarMinor: z.int(),
  kanal: z.enum(TAHSILAT_SOZU_KANALLARI),
  kisi: z.string().nullable(),
  asama: z.enum(TAHSILAT_SOZU_ASAMALARI),
  tahsilTarihi: z.string().nullable(),
  tahsilMinor: z.int().nullable(),
  /** What a partial collection left open. */
  kalanMinor: z.int().nullable(),
  kapanisNedeni: z.string().nullable(),
  status: z.enum(['aktif', 'arsiv']),
  note: z.string().nullable(),
  gecikti: z.boolean(),
  buHafta: z.boolean(),
  gecikmeGun: z.int().nullable(),
  planDurumu: z.enum(TAHSILAT_SOZU_PLAN_DURUMLARI),
  planHaftasi: z.int().nullable(),
  /** In the cash plan the promise takes its amount off its item. */
  dusenKalem: z.boolean(),
  /** What may stand for the same money in the cash plan. */
  olasiCift: z.array(
    z.object({
      promiseId: z.string(),
      poolKind: z.enum(['kalem', 'cek']),
      poolId: z.string(),
      poolLabel: z.string(),
    }),
  ),
});
export type TahsilatSozu = z.output<typeof tahsilatSozuSchema>;

export const tahsilatSozuEkle = defineProcedure({
  name: 'tahsilatSozu.ekle',
  description:
    'Tahsilat sözü ekler. Söz beklenen bir tahsilata bağlanırsa tutarı kalemin kalanını aşamaz, para birimi kaleminki olmalıdır; çekten gelen kaleme söz bağlanmaz.',
  input: z
    .object({
      companyId: idSchema,
      musteriId: orNone(idSchema),
      unvan: optionalText(200),
      alacakTuru: z.enum(TAHSILAT_SOZU_ALACAK_TURLERI).default('serbest'),
      alacakNo: optionalText(80),
      kalemId: orNone(idSchema),
      para: currencySchema.default('TRY'),
      tarih: isoDateSchema,
      tutarMinor: positiveMinor('Söz verilen tutar sıfırdan büyük olmalıdır.'),
      kanal: z.enum(TAHSILAT_SOZU_KANALLARI).default('telefon'),
      kisi: optionalText(120),
      not: optionalText(1000),
    })
    .superRefine(({ musteriId, unvan, alacakTuru, alacakNo }, issues) => {
      if (!musteriId && !unvan) issueAt(issues, ['unvan'], 'Müşteriyi seçin ya da cari unvanını yazın.');
      if (alacakTuru === 'fatura' && !alacakNo)
        issueAt(
          issues,
          ['alacakNo'],
          'Fatura için fatura numarasını yazın; numarası yoksa "Serbest tutar" seçin.',
        );
    }),
  output: tahsilatSozuSchema,
  permission: 'create',
  module: 'musteri',
  audit: true,
  period: ({ companyId, tarih }) => ({ companyId, date: tarih }),
  auditFields: ['companyId', 'musteriId', 'alacakTuru', 'kalemId', 'para', 'tarih', 'tutarMinor', 'kanal'],
});
