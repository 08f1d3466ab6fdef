/*
 * Sets the request and answer shapes for promises of collection, from entry to outcome, along with
 * their place in the 13-week cash plan. A caller can first read the expected items to which a
 * promise may be tied, then add the promise and later record that it was kept, moved or broken.
 * Adding, recording and archiving answer with the same promise schema that the list carries, so a
 * client can replace its copy with the answer. Rules that depend on stored data are worded in the
 * descriptions, because a schema sees nothing but the request.
 */
import { z } from 'zod';
import {
  TAHSILAT_SOZU_ALACAK_TURLERI,
  TAHSILAT_SOZU_ASAMALARI,
  TAHSILAT_SOZU_KANALLARI,
  TAHSILAT_SOZU_PLAN_DURUMLARI,
} from '../../musteri/promises.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  isoDateSchema,
  nullableText,
  optionalText,
  orNone,
  recordMetaSchema,
  requiredDate,
} from '../fields.ts';
import { issueAt } from '../rules/issue-at.ts';
import { archiveChange, customerRead, customerWrite, seenRecord } from './common.ts';

/**
 * Amounts are whole numbers, as z.int refuses a fraction. A nullable key must still be present: a
 * promise with nothing collected carries tahsilMinor as null and does not leave it out. An empty
 * tarihGecmisi or olasiCift is valid.
 */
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

/**
 * Defaults are filled in before the cross-field checks run, so a request without alacakTuru is
 * checked as 'serbest' and needs no alacakNo. That the amount stays within the item's remainder
 * and shares its currency depends on the stored item, so this input alone cannot settle it.
 */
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
      // One of the two is enough: a chosen customer passes with no unvan, and a typed unvan passes
      // with no customer. With neither, the issue lands on unvan, the field where the user can
      // type.
      if (!musteriId && !unvan) issueAt(issues, ['unvan'], 'Müşteriyi seçin ya da cari unvanını yazın.');
      // Tested apart from the check above, so one request can raise both issues: no customer, no
      // unvan and a 'fatura' without a number yields two messages, each on its own field.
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
  // The promised date decides the accounting month, not the day of entry; tarih is passed on under
  // the name date, as the other period functions do.
  period: ({ companyId, tarih }) => ({ companyId, date: tarih }),
  auditFields: ['companyId', 'musteriId', 'alacakTuru', 'kalemId', 'para', 'tarih', 'tutarMinor', 'kanal'],
});

/**
 * Counts over promises, all required whole numbers; a group with no promises has to be sent as 0.
 */
const sayilarSchema = z.object({
  acik: z.int(),
  gecikmis: z.int(),
  buHafta: z.int(),
  ertelendi: z.int(),
  tahsilEdildi: z.int(),
  tutulmadi: z.int(),
  planda: z.int(),
  planDisiGecmis: z.int(),
  ciftUyarisi: z.int(),
});
export type SozSayilari = z.output<typeof sayilarSchema>;

/**
 * The counts stand beside the ratio, so a reader can see how many closed promises it rests on.
 * musteriId may be null while unvan may not, as a promise can be made under a typed name without a
 * customer record.
 */
const oranSchema = z.object({
  musteriId: nullableText,
  unvan: z.string(),
  kapanan: z.int(),
  tutulan: z.int(),
  gecTutulan: z.int(),
  kismen: z.int(),
  tutulmayan: z.int(),
  acik: z.int(),
  oran: figureDtoSchema,
  yeterli: z.boolean(),
});
export type SozTutmaOrani = z.output<typeof oranSchema>;

/**
 * Leaving out musteriId asks for the whole company, and archived promises come only on request.
 * planToplamlari pairs each sum with its currency because sums in different currencies cannot be
 * added together.
 */
export const tahsilatSozuListe = defineProcedure({
  name: 'tahsilatSozu.liste',
  description: 'Tahsilat sözlerini 13 haftalık plandaki yerleri ve söz tutma oranlarıyla verir.',
  input: z.object({
    companyId: idSchema,
    musteriId: idSchema.optional(),
    includeArchived: z.boolean().default(false),
  }),
  output: z.object({
    bugun: z.string(),
    planSonu: z.string(),
    items: z.array(tahsilatSozuSchema),
    ozet: sayilarSchema,
    planToplamlari: z.array(z.object({ para: z.string(), tutarMinor: z.int() })),
    oranlar: z.array(oranSchema),
    tutarsizliklar: z.array(z.string()),
    dusenKalemler: z.array(z.object({ sozId: z.string(), kalemId: nullableText, baslik: nullableText })),
  }),
  ...customerRead,
});

/**
 * The id given here is what tahsilatSozu.ekle takes as kalemId. kalanMinor, not tutarMinor, bounds
 * a new promise: with 100000 in all and 40000 left, a promise of 50000 is too much.
 */
export const tahsilatSozuKalemler = defineProcedure({
  name: 'tahsilatSozu.kalemler',
  description: 'Yeni bir sözün bağlanabileceği beklenen tahsilatları kalan tutarlarıyla verir.',
  input: z.object({ companyId: idSchema }),
  output: z.array(
    z.object({
      id: z.string(),
      baslik: z.string(),
      cari: nullableText,
      tarih: z.string(),
      para: z.string(),
      tutarMinor: z.int(),
      kalanMinor: z.int(),
      kesinlik: z.enum(['kesin', 'olasi']),
    }),
  ),
  ...customerRead,
});

/**
 * The value of islem picks the branch, and only that branch's fields are checked; any other value
 * fails. Just 'tahsil_edildi' takes an amount, and 'tutulmadi' has no date at all, so no single
 * period function could name the month for all three. That is why the contract carries a
 * periodExempt reason instead.
 */
export const tahsilatSozuDurumIsle = defineProcedure({
  name: 'tahsilatSozu.durumIsle',
  description:
    'Açık sözü tahsil edildi, ertelendi ya da tutulmadı olarak işler. Sonuçlanmış söz yeniden açılmaz.',
  input: z.discriminatedUnion('islem', [
    seenRecord.extend({
      islem: z.literal('tahsil_edildi'),
      tarih: requiredDate('Tahsilat tarihini seçin.'),
      tutarMinor: positiveMinor('Tahsil edilen tutar sıfırdan büyük olmalıdır.'),
      not: optionalText(500),
    }),
    seenRecord.extend({
      islem: z.literal('ertelendi'),
      yeniTarih: requiredDate('Yeni tarihi seçin.'),
      neden: optionalText(500),
    }),
    seenRecord.extend({ islem: z.literal('tutulmadi'), neden: optionalText(500) }),
  ]),
  output: tahsilatSozuSchema,
  permission: 'edit',
  module: 'musteri',
  audit: true,
  periodExempt: 'Tahsilatın ya da yeni tarihin ayı işlem sırasında denetlenir.',
});

export const tahsilatSozuArsivle = defineProcedure({
  name: 'tahsilatSozu.arsivle',
  description: 'Yanlış girilen sözü arşive alır ya da arşivden çıkarır.',
  input: archiveChange,
  output: tahsilatSozuSchema,
  permission: 'edit',
  ...customerWrite,
});

/**
 * With as const the list stays a tuple in which each contract keeps its own input and output
 * types.
 */
export const promiseContracts = [
  tahsilatSozuListe,
  tahsilatSozuKalemler,
  tahsilatSozuEkle,
  tahsilatSozuDurumIsle,
  tahsilatSozuArsivle,
] as const;
