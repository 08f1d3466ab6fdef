/*
 * Declares the calls that start, watch, stop, resume and read analyses of Resmî Gazete content,
 * each as a name, a permission, an input schema and an output schema. The work itself is not done
 * here. An analysis gets its id from mevzuatAnalizBaslat; that id then ties the other calls
 * together, since the progress list reports it and the detail, stop, resume and refresh calls take
 * it as analizId. mevzuatBugun stands before that path: it gives the day's index, whose date,
 * issue numbers and item numbers fit the "fihrist" form of the start call.
 */
import { z } from 'zod';
import {
  ANALIZ_PARCA_DURUMLARI,
  KART_SUZGECLERI,
  MEVZUAT_ANALIZ_DURUMLARI,
} from '../../mevzuat/kart/adlar.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, isoDateSchema, nullableText, optionalDate } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';
import { yzSchema } from './aciklama.ts';
import { kartSchema } from './kart.ts';

/**
 * z.int() takes whole numbers in the safe integer range, so 2.5 or a numeric string such as "3"
 * fails.
 */
const count = z.int();
const texts = z.array(z.string());

/**
 * Used for the list and, as analiz, for the detail, so a field added here appears in both replies.
 * Codes travel with their label (durum with durumAdi), which spares a caller its own table of
 * names. ilerleme is a plain number and may have a fraction, unlike the counts. The times are
 * strings whose form is not checked here.
 */
const analizOzetiSchema = z.object({
  id: z.string(),
  kaynakTuru: z.string(),
  kaynakAdi: z.string(),
  baslik: z.string(),
  gazeteTarihi: nullableText,
  gazeteSayisi: nullableText,
  durum: z.enum(MEVZUAT_ANALIZ_DURUMLARI),
  durumAdi: z.string(),
  asama: nullableText,
  ilerleme: z.number(),
  hataIletisi: nullableText,
  kartSayisi: count,
  elleSayisi: count,
  /** Its cards that nobody has looked at. */
  yeniSayisi: count,
  olusturma: z.string(),
  bitis: nullableText,
});
/**
 * Derived from the schema, so the type follows a change of fields without a second edit.
 */
export type AnalizOzeti = z.output<typeof analizOzetiSchema>;

/**
 * Compare toplam with the length of analizler to learn whether the list was cut; the length alone
 * does not tell how many analyses exist.
 */
export const mevzuatAnalizListe = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.analizListe',
  description: 'Resmî Gazete analizlerinin son kayıtlarını durumları ve kart sayılarıyla verir.',
  input: z.object({}),
  output: z.object({
    analizler: z.array(analizOzetiSchema),
    /** Older ones are not in the list. */
    toplam: count,
    agAcik: z.boolean(),
  }),
});

/** Asked every second while an analysis runs, so it reads no cards. */
export const mevzuatAnalizIlerleme = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.analizIlerleme',
  description: 'Kuyruktaki ve süren analizlerin nerede olduğunu verir.',
  input: z.object({}),
  output: z.object({
    acikAnalizler: z.array(
      z.object({
        id: z.string(),
        durum: z.enum(MEVZUAT_ANALIZ_DURUMLARI),
        asama: nullableText,
        ilerleme: z.number(),
        /** Parts that are done with, also those that failed. */
        bitenParca: count,
      }),
    ),
  }),
});

/**
 * Four calls build on this input: detail extends it, while stop, resume and the refresh of earlier
 * texts use it as it is. A field added here becomes part of all four.
 */
const analysis = z.object({ analizId: idSchema });

/**
 * sayfa has no default on purpose of its meaning: leaving it out asks for all cards, and a default
 * of 1 would turn such calls into a first page. Because kartlar may hold one page or a filtered
 * set, take totals from sayilar and not from its length. yildizliKartlar refers to cards by kartId
 * instead of repeating them.
 */
export const mevzuatAnalizDetay = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.analizDetay',
  description:
    'Bir analizin kaynağını, bölümlerini, uyarılarını, değişiklik kartlarını ve depoda olmayan belgelerini verir.',
  input: analysis.extend({
    filtre: z.enum(KART_SUZGECLERI).default('hepsi'),
    /** A page of the cards, from 1; all of them without it. */
    sayfa: z.int().min(1).optional(),
  }),
  output: z.object({
    analiz: analizOzetiSchema,
    kunye: z.object({
      kaynakTuru: z.string(),
      kaynakAdi: z.string(),
      kaynakUrl: nullableText,
      erisimTarihi: z.string(),
      belgeSha256: nullableText,
      belgeBayti: count.nullable(),
      ayristiriciSurumu: z.string(),
      programSurumu: z.string(),
      taranmisMi: z.boolean(),
    }),
    bolumler: z.array(
      z.object({
        sira: count,
        tur: z.string(),
        turAdi: z.string(),
        baslik: z.string(),
        kurum: nullableText,
        degistirenMi: z.boolean(),
        kartSayisi: count,
        elleSayisi: count,
        not: nullableText,
      }),
    ),
    parcalar: z.array(
      z.object({
        sira: count,
        baslik: z.string(),
        durum: z.enum(ANALIZ_PARCA_DURUMLARI),
        hataIletisi: nullableText,
      }),
    ),
    uyarilar: texts,
    kartlar: z.array(kartSchema),
    sayfaSayisi: count,
    sayilar: z.object({
      toplam: count,
      elle: count,
      yeni: count,
      incelendi: count,
      notAlindi: count,
      ilgisiz: count,
      gorev: count,
    }),
    aciklamaKatmani: yzSchema,
    /** Amended texts that the legislation store lacks. */
    eksikBelgeler: z.array(
      z.object({ tur: z.string(), turAdi: z.string(), no: z.string(), ad: nullableText }),
    ),
    /** The cards that concern something followed, with its names. */
    yildizliKartlar: z.array(z.object({ kartId: z.string(), izleme: texts })),
    agAcik: z.boolean(),
    hukukiNot: z.string(),
  }),
});
export type AnalizDetayi = z.output<typeof mevzuatAnalizDetay.output>;

/**
 * Counted after the trim, so blanks around a pasted link do not use it up.
 */
const LONGEST_LINK = 2000;
/** The day's repeated issues have its date and number too: 1 is the first of them. */
const repeated = z.int().min(0).max(99);

/**
 * kaynak picks the one branch that is checked, so a link is demanded only for "baglanti" and a
 * date only for "fihrist"; another kaynak value fails. The pdf branch carries no path, so the
 * caller cannot name the file here. Without mukerrer the fihrist branch gets 0, the ordinary
 * issue, and 2 would mean the second repeated one. Read durum before using analizId, which may be
 * null, as the reply also covers "iptal".
 */
export const mevzuatAnalizBaslat = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'import',
  name: 'mevzuat.analizBaslat',
  description:
    'Seçilen PDF’in, yapıştırılan Resmî Gazete bağlantısının ya da günün fihristinden seçilen başlıkların analizini kuyruğa alır.',
  input: z.discriminatedUnion('kaynak', [
    z.object({ kaynak: z.literal('pdf') }),
    z.object({
      kaynak: z.literal('baglanti'),
      baglanti: z
        .string()
        .trim()
        .min(1, 'Resmî Gazete bağlantısını yapıştırın.')
        .max(LONGEST_LINK, 'Bağlantı çok uzun; Resmî Gazete sayfasının adresini olduğu gibi yapıştırın.'),
    }),
    z.object({
      kaynak: z.literal('fihrist'),
      tarih: isoDateSchema,
      sayi: z.int(),
      mukerrer: repeated.default(0),
      /** The items' own numbers. */
      ogeSirasi: z.array(z.int().min(1)).min(1, 'Analiz edilecek en az bir başlık seçin.').max(1000),
    }),
  ]),
  output: z.object({ durum: z.enum(['basladi', 'iptal']), analizId: nullableText, ileti: z.string() }),
});

/**
 * The plain reply of stop and resume; the refresh call extends it with its counts.
 */
const message = z.object({ ileti: z.string() });

/**
 * Cards already written stay, which is what lets mevzuatAnalizSurdur go on with the same id later.
 */
export const mevzuatAnalizDurdur = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'import',
  name: 'mevzuat.analizDurdur',
  description: 'Kuyruktaki ya da süren bir analizi durdurur; yazılmış kartlar kalır.',
  input: analysis,
  output: message,
});

/**
 * permission stands after the spread, so "import" wins over a permission that MEVZUAT_WRITE may
 * bring; put before it, the shared value could replace it.
 */
export const mevzuatAnalizSurdur = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'import',
  name: 'mevzuat.analizSurdur',
  description: 'Duran bir analizi kaldığı yerden sürdürür; okunamayan parçaları yeniden dener.',
  input: analysis,
  output: message,
});

/**
 * Sets no permission of its own, unlike start, stop and resume, so the one of MEVZUAT_WRITE
 * applies.
 */
export const mevzuatKartOncekiYenile = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.kartOncekiYenile',
  description: 'Bir analizin kartlarındaki önceki metinleri mevzuat deposundan yeniden kurar.',
  input: analysis,
  output: message.extend({ guncellenen: count, depodaYok: count }),
});

/**
 * Without tarih the newest issue comes back, which may be older than today; compare sayi.tarih
 * with bugun, or read bugunMu. sayi is null when there is no issue to show. mukerrer may be
 * missing or null here instead of defaulting to 0, so a caller that names no issue stays distinct
 * from one that asks for the ordinary one.
 */
export const mevzuatBugun = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.bugun',
  description:
    'Bir günün Resmî Gazete fihristini verir; hangi başlıkların analiz edildiğini gösterir. Tarihsiz çağrı en yeni sayıyı verir.',
  input: z.object({ tarih: optionalDate, mukerrer: repeated.nullish() }),
  output: z.object({
    bugun: z.string(),
    sayi: z
      .object({
        tarih: z.string(),
        sayi: count,
        mukerrer: count,
        pdfUrl: nullableText,
        kaynakUrl: z.string(),
        erisimTarihi: z.string(),
        bugunMu: z.boolean(),
        ogeler: z.array(
          z.object({
            sira: count,
            bolum: z.string(),
            altBaslik: nullableText,
            tur: z.string(),
            turAdi: z.string(),
            baslik: z.string(),
            url: z.string(),
            analizEdildi: z.boolean(),
            analizId: nullableText,
          }),
        ),
      })
      .nullable(),
    kayitliSayilar: z.array(z.object({ tarih: z.string(), sayi: count, mukerrer: count, ogeSayisi: count })),
    sonDenetim: nullableText,
    agAcik: z.boolean(),
    hukukiNot: z.string(),
  }),
});

/**
 * "as const" keeps this a tuple in which each contract has its own type, so names and schemas are
 * not merged into one union type. A procedure declared above belongs to the list only once it is
 * named here.
 */
export const mevzuatAnalizContracts = [
  mevzuatAnalizListe,
  mevzuatAnalizIlerleme,
  mevzuatAnalizDetay,
  mevzuatAnalizBaslat,
  mevzuatAnalizDurdur,
  mevzuatAnalizSurdur,
  mevzuatKartOncekiYenile,
  mevzuatBugun,
] as const;
