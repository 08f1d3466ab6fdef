/*
 * Describes letters that ask a customer or supplier to confirm a balance, from the choice of
 * accounts to the archive. cariMutabakatAdaylar lists the accounts of a ledger, and
 * cariMutabakatUret takes their anahtar values with the same scope and makes letters that hold the
 * balance as it was. After that a letter is marked as sent, gets a reminder date and an answer,
 * and may get a task for a difference. These later steps name the letter by id and version and
 * give it back whole, apart from the task, which wraps it with a durum.
 */
import { z } from 'zod';
import {
  CARI_MUTABAKAT_ASAMALARI,
  CARI_MUTABAKAT_KANALLARI,
  CARI_MUTABAKAT_YANITLARI,
  CARI_MUTABAKAT_YONLERI,
  KARSI_YONLER,
} from '../../musteri/mektup/codes.ts';
import { minorSchema } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  recordMetaSchema,
  requiredDate,
} from '../fields.ts';
import { archiveChange, archiveStatusSchema, customerRead, nullableInt, seenRecord } from './common.ts';

const yon = z.enum(CARI_MUTABAKAT_YONLERI);
/**
 * Shared by a candidate and a finished letter, so the figures shown before the choice have the
 * same names and types as those kept afterwards. The amounts are whole numbers of the smallest
 * unit, which keeps sums free of rounding: 1250.75 travels as 125075.
 */
const balanceFields = {
  anahtar: z.string(),
  unvan: z.string(),
  vergiNo: nullableText,
  musteriId: nullableText,
  hareketSayisi: z.int(),
  borcMinor: z.int(),
  alacakMinor: z.int(),
  bakiyeMinor: z.int(),
};

/**
 * The balance, date, currency and source batch are fields of the letter itself and not a link to
 * the ledger, which is why outdated can be needed at all. What belongs to sending, to the answer
 * and to the task is nullable, since a new letter has none of it. A farkMinor of null means that
 * no difference is known, while 0 is a difference of nothing.
 */
const mektupSchema = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  periodId: z.string(),
  letterNo: z.string(),
  yon,
  hesapOneki: z.string(),
  ...balanceFields,
  tarih: z.string(),
  para: z.string(),
  kaynakBatchId: z.string(),
  kaynakEtiket: z.string(),
  asama: z.enum(CARI_MUTABAKAT_ASAMALARI),
  gonderimTarihi: nullableText,
  kanal: z.enum(CARI_MUTABAKAT_KANALLARI).nullable(),
  hatirlatmaTarihi: nullableText,
  yanit: z.enum(CARI_MUTABAKAT_YANITLARI).nullable(),
  yanitTarihi: nullableText,
  karsiBakiyeMinor: nullableInt,
  farkMinor: nullableInt,
  aciklama: nullableText,
  gorevId: nullableText,
  status: archiveStatusSchema,
  note: nullableText,
  gecikti: z.boolean(),
  /** Why its balance no longer fits the ledger; told by the list, of letters that wait for their answer. */
  outdated: nullableText,
});
export type CariMektup = z.output<typeof mektupSchema>;

/**
 * If a letter for the account is already there, its id and number come along, so a screen can lead
 * to it instead of offering a second one. The warnings here belong to one account; those about the
 * ledger stand beside the list in cariMutabakatAdaylar.
 */
const adaySchema = z.object({
  ...balanceFields,
  mevcutMektupId: nullableText,
  mevcutMektupNo: nullableText,
  uyarilar: z.array(z.string()),
});
export type MektupAdayi = z.output<typeof adaySchema>;

/**
 * The groups overlap, so they don't add up to toplam: a letter counted in yanitGelen can also be
 * in farkli, and from there in gorevsizFarkli.
 */
const ozetSchema = z.object({
  toplam: z.int(),
  hazirlandi: z.int(),
  yanitBekleyen: z.int(),
  yanitGelen: z.int(),
  mutabik: z.int(),
  farkli: z.int(),
  gecikmis: z.int(),
  gorevsizFarkli: z.int(),
});
export type MektupSayilari = z.output<typeof ozetSchema>;

/**
 * Used for listing the candidates and, extended, for making the letters. Sending the same values
 * both times matters, because the keys chosen from the list belong to this company, period, side,
 * date and currency.
 */
const letterScope = z.object({
  companyId: idSchema,
  periodId: idSchema,
  yon,
  tarih: requiredDate('Bakiye tarihini seçin.'),
  /** Without one the lira, where the ledgers have it. */
  para: orNone(currencySchema),
});
/**
 * Holds no permission on purpose of use: each write below names its own, create or edit, and
 * spreading this last doesn't overwrite it. The text in periodExempt says why the period isn't
 * checked up front.
 */
const letterWrite = {
  module: 'musteri',
  audit: true,
  periodExempt: 'Bugünün ayı işlem sırasında denetlenir.',
} as const;

/**
 * Having no ledger to read is an ordinary answer: kaynak can be null and neden can say why, so an
 * empty list of candidates is not left unexplained.
 */
export const cariMutabakatAdaylar = defineProcedure({
  name: 'cariMutabakat.adaylar',
  description: 'Dönemin muavininden, mektup hazırlanabilecek carileri bakiyeleriyle verir.',
  input: letterScope,
  output: z.object({
    kaynak: z
      .object({
        batchId: z.string(),
        etiket: z.string(),
        tur: z.enum(['yevmiye', 'excel']),
        para: z.string(),
        not: nullableText,
      })
      .nullable(),
    neden: nullableText,
    /** The currencies in which there are balances, the chosen one too. */
    paralar: z.array(z.string()),
    uyarilar: z.array(z.string()),
    adaylar: z.array(adaySchema),
  }),
  ...customerRead,
});

/**
 * Without a periodId the letters of all periods of the company are asked for. The answer includes
 * bugun, so a screen can judge dates by the same day as the server and not by its own clock.
 */
export const cariMutabakatListe = defineProcedure({
  name: 'cariMutabakat.liste',
  description: 'Şirketin mutabakat mektuplarını ve etkin olanların özetini verir.',
  input: z.object({
    companyId: idSchema,
    periodId: idSchema.optional(),
    includeArchived: z.boolean().default(false),
  }),
  output: z.object({ bugun: z.string(), items: z.array(mektupSchema), ozet: ozetSchema }),
  ...customerRead,
});

/**
 * The answer can be a partial success: accounts without a letter are listed in atlanan with the
 * reason, so the caller has to read both lists. The consent is false unless sent, which means that
 * a warning about coverage can't be passed over by leaving the field out. An empty choice is
 * refused, and so are more than 10,000 keys.
 */
export const cariMutabakatUret = defineProcedure({
  name: 'cariMutabakat.uret',
  description:
    'Seçilen cariler için bakiyeyi sabitleyen numaralı mektuplar hazırlar. Muavinin kapsamı eksikse onay ister.',
  input: letterScope.extend({
    anahtarlar: z.array(z.string().max(200)).min(1, 'En az bir cari seçin.').max(10_000),
    hatirlatmaTarihi: optionalDate,
    kapsamUyarisiOnaylandi: z.boolean().default(false),
  }),
  output: z.object({
    olusan: z.array(mektupSchema),
    atlanan: z.array(z.object({ anahtar: z.string(), neden: z.string() })),
  }),
  permission: 'create',
  ...letterWrite,
});

/**
 * Takes the same input for the first marking and for a correction, so a correction sends the date
 * and channel again and not just the field that changed.
 */
export const cariMutabakatGonderildi = defineProcedure({
  name: 'cariMutabakat.gonderildi',
  description:
    'Mektubu gönderildi olarak işaretler ya da gönderim bilgisini düzeltir. Program mektubu kendisi göndermez.',
  input: seenRecord.extend({
    tarih: requiredDate('Gönderim tarihini seçin.'),
    kanal: z.enum(CARI_MUTABAKAT_KANALLARI),
    hatirlatmaTarihi: optionalDate,
  }),
  output: mektupSchema,
  permission: 'edit',
  ...letterWrite,
});

export const cariMutabakatHatirlatma = defineProcedure({
  name: 'cariMutabakat.hatirlatma',
  description: 'Yanıtın beklendiği tarihi değiştirir ya da kaldırır.',
  input: seenRecord.extend({ hatirlatmaTarihi: optionalDate }),
  output: mektupSchema,
  permission: 'edit',
  ...letterWrite,
});

/**
 * The difference is not part of the input; the caller sends the other side's balance and its
 * direction, and reads farkMinor from the letter. The limit of 1e15 lies well under 2^53, about
 * 9.007e15, so adding or subtracting two amounts of that size is still exact.
 */
export const cariMutabakatYanit = defineProcedure({
  name: 'cariMutabakat.yanit',
  description: 'Karşı tarafın yanıtını kaydeder ya da düzeltir; mutabık değilse farkı hesaplar.',
  input: seenRecord.extend({
    yanit: z.enum(CARI_MUTABAKAT_YANITLARI),
    tarih: requiredDate('Yanıt tarihini seçin.'),
    karsiBakiyeMinor: orNone(minorSchema.max(1e15, 'Tutar çok büyük.')),
    karsiYon: orNone(z.enum(KARSI_YONLER)),
    aciklama: optionalText(1000),
  }),
  output: mektupSchema,
  permission: 'edit',
  ...letterWrite,
});

/**
 * An existing task is told by durum and not by an error, so pressing twice is harmless for the
 * caller: the letter comes back either way, with its gorevId to open.
 */
export const cariMutabakatGorevOlustur = defineProcedure({
  name: 'cariMutabakat.gorevOlustur',
  description: 'Bildirilen fark için görev açar; iptal edilmemiş bir görev varsa yenisini açmaz.',
  input: seenRecord.extend({ vade: optionalDate }),
  output: z.object({ durum: z.enum(['olusturuldu', 'zaten-var']), mektup: mektupSchema }),
  permission: 'create',
  ...letterWrite,
});

/**
 * The wanted status is sent, not a request to switch, so the input says clearly which way the
 * letter goes. A reason is part of it in both directions.
 */
export const cariMutabakatArsivle = defineProcedure({
  name: 'cariMutabakat.arsivle',
  description: 'Mektubu arşive alır ya da arşivden çıkarır. Numarası başka mektuba verilmez.',
  input: archiveChange,
  output: mektupSchema,
  permission: 'edit',
  ...letterWrite,
});

export const letterContracts = [
  cariMutabakatAdaylar,
  cariMutabakatListe,
  cariMutabakatUret,
  cariMutabakatGonderildi,
  cariMutabakatHatirlatma,
  cariMutabakatYanit,
  cariMutabakatGorevOlustur,
  cariMutabakatArsivle,
] as const;
