/*
 * Declares the calls for researching a topic in the local legislation store, browsing its tax
 * rulings and keeping notes on both. mevzuatArastirmaYap replies with an id and a message only;
 * the stored result is read with mevzuatArastirmaGetir, and earlier ones are found through the
 * list. Rulings have a list and a detail call of their own, joined by belgeId. The same note shape
 * appears in the research sources, in the ruling list, in the ruling detail and as the reply of
 * mevzuatNotKaydet, so a saved note can take the place of the one shown.
 */
import { z } from 'zod';
import { MEVZUAT_SATIR_NOT_DURUMLARI } from '../../mevzuat/arastirma/satir-notu.ts';
import { MEVZUAT_TURLERI_DTO } from '../../mevzuat/kayit/kinds.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, optionalDate, optionalText, versionSchema } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';
import { yzSchema } from './aciklama.ts';

/**
 * Whole numbers only; also used for version numbers and positions, not just for amounts.
 */
const count = z.int();

/** A text in pieces; the marked ones are the searched words. */
const alintiSchema = z.array(z.object({ metin: z.string(), vurgu: z.boolean() }));

/** Where a text comes from and which version of it was read. */
const kunyeSchema = z.object({
  resmiUrl: nullableText,
  erisimTarihi: z.string(),
  surumNo: count,
  sha256: z.string(),
  kaynakBicimi: z.string(),
});

/**
 * surum goes out with the note because mevzuatNotKaydet takes it back: the caller sends the number
 * it read, and the reply brings the one to use for the next save. metin may be null, so a note can
 * consist of a durum alone.
 */
const notSchema = z.object({
  id: z.string(),
  metin: nullableText,
  durum: z.enum(MEVZUAT_SATIR_NOT_DURUMLARI),
  durumAdi: z.string(),
  surum: count,
  guncelleme: z.string(),
});
/**
 * The type of a note after parsing, taken from the schema so that the two cannot drift apart.
 */
export type SatirNotu = z.output<typeof notSchema>;

/**
 * The error text of konu spells out this 3 by itself, while the upper limit is inserted from its
 * constant. Change both places together.
 */
const SHORTEST_TOPIC = 3;
/**
 * Applies to the trimmed topic and is repeated in the error text through the constant.
 */
const LONGEST_TOPIC = 300;
/**
 * Upper bound of limit; its default of 25 must stay at or below this, as zod does not check a
 * default against the bounds.
 */
const MOST_SOURCES = 50;

/**
 * The topic is trimmed before its length is checked, so " ab " becomes "ab" with 2 characters and
 * fails. An absent turler arrives as an empty list, never as undefined, so the receiver tests for
 * an empty list to mean all kinds. The sources found are not in the reply; read them with
 * arastirmaId.
 */
export const mevzuatArastirmaYap = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.arastirmaYap',
  description:
    'Bir konuyu yerel mevzuat deposunda arar; bulunan maddeleri ve depoda olmayan belgeleri araştırma kaydı olarak saklar.',
  input: z.object({
    konu: z
      .string()
      .trim()
      .min(SHORTEST_TOPIC, 'Araştırma konusunu en az 3 karakterle yazın.')
      .max(LONGEST_TOPIC, `Konu en fazla ${LONGEST_TOPIC} karakter olabilir.`),
    /** All kinds when none is named. */
    turler: z.array(z.enum(MEVZUAT_TURLERI_DTO)).default([]),
    baslangic: optionalDate,
    bitis: optionalDate,
    limit: z.int().min(1).max(MOST_SOURCES).default(25),
  }),
  output: z.object({ arastirmaId: z.string(), ileti: z.string() }),
});

/**
 * Entries hold just enough to choose a record; its id is the arastirmaId that
 * mevzuatArastirmaGetir takes.
 */
export const mevzuatArastirmaListe = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.arastirmaListe',
  description: 'Mevzuat araştırmalarının son kayıtlarını verir.',
  input: z.object({}),
  output: z.object({
    arastirmalar: z.array(
      z.object({
        id: z.string(),
        konu: z.string(),
        olusturma: z.string(),
        toplamEslesme: count,
      }),
    ),
    /** Older ones are not in the list. */
    toplam: count,
  }),
});

/**
 * Keeps two moments apart: the document was missing when the research was done, and depodaSimdi
 * tells whether that still holds. An entry therefore stays in the list after its document has
 * arrived.
 */
const eksikBelge = z.object({
  tur: z.string(),
  turAdi: z.string(),
  no: z.string(),
  neden: z.string(),
  kaynakSayisi: count,
  konudaAnildi: z.boolean(),
  /** It has come into the store since. */
  depodaSimdi: z.boolean(),
});

/**
 * Joins the saved research with the present state of the store. For each source, kunye describes
 * the version that was read, while guncelSurumNo is the present one: 2 in the former and 3 in the
 * latter means that the text has moved on since. ozet is always an object, and its durum "yok"
 * stands for the case without a summary, so callers check durum and not the object itself. A
 * source without a note has null in not.
 */
export const mevzuatArastirmaGetir = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.arastirmaGetir',
  description:
    'Bir araştırmanın kaynaklarını, notlarını, eksik belgelerini ve özetini verir; kaynağı o günden sonra değişenleri işaretler.',
  input: z.object({ arastirmaId: idSchema }),
  output: z.object({
    arastirma: z.object({
      id: z.string(),
      surum: count,
      konu: z.string(),
      olusturma: z.string(),
      turler: z.array(z.string()),
      baslangic: nullableText,
      bitis: nullableText,
      sorguAciklamasi: z.string(),
      toplamEslesme: count,
      programSurumu: z.string(),
    }),
    depo: z.object({ belgeSayisi: count, sonGuncelleme: nullableText }),
    kaynaklar: z.array(
      z.object({
        anahtar: z.string(),
        sira: count,
        belgeId: z.string(),
        maddeId: z.string(),
        belgeAdi: z.string(),
        belgeTuru: z.string(),
        turAdi: z.string(),
        numara: nullableText,
        kurum: nullableText,
        belgeTarihi: nullableText,
        maddeTuru: z.string(),
        maddeNo: z.string(),
        /** Opens the article in the store. */
        maddeAnahtari: z.string(),
        maddeEtiketi: z.string(),
        baslik: nullableText,
        yururluk: z.string(),
        alinti: alintiSchema,
        basKesik: z.boolean(),
        sonKesik: z.boolean(),
        kunye: kunyeSchema,
        surumDegisti: z.boolean(),
        guncelSurumNo: count,
        not: notSchema.nullable(),
      }),
    ),
    eksikBelgeler: z.array(eksikBelge),
    ozelgeOnerileri: z.array(z.object({ kanunNo: z.string(), depodaOzelgeSayisi: count, neden: z.string() })),
    ozet: z.object({
      durum: z.enum(['uretildi', 'reddedildi', 'yok']),
      metin: nullableText,
      zaman: nullableText,
    }),
    yz: yzSchema,
    agAcik: z.boolean(),
    hukukiNot: z.string(),
  }),
});
/**
 * Follows the output schema, so callers that hold a whole reply need no type of their own.
 */
export type ArastirmaDetayi = z.output<typeof mevzuatArastirmaGetir.output>;

/**
 * Bounds sayfaBoyutu; a larger request fails instead of being cut down to 100.
 */
const LONGEST_PAGE = 100;
/**
 * Shared by the text filters of the ruling list and by satirRef in mevzuatNotKaydet, so lowering
 * it also shortens the row references that can be saved.
 */
const SHORT_TEXT = 200;

/**
 * Pages count from 1: sayfa 3 with the default size of 20 asks for rows 41 to 60. sayfa has no
 * upper bound in the schema, so a page past the end is a valid request; sayfaSayisi tells where
 * the end is. secenekler supplies the values for the filters together with the rows. An excerpt is
 * read by joining the metin of its pieces in order.
 */
export const mevzuatOzelgeListe = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.ozelgeListe',
  description: 'Depodaki özelgeleri konu, tarih, kanun ve madde süzgeçleriyle sayfa sayfa verir.',
  input: z.object({
    konu: optionalText(SHORT_TEXT),
    baslangic: optionalDate,
    bitis: optionalDate,
    kanunNo: optionalText(SHORT_TEXT),
    madde: optionalText(SHORT_TEXT),
    sayfa: z.int().min(1).default(1),
    sayfaBoyutu: z.int().min(1).max(LONGEST_PAGE).default(20),
  }),
  output: z.object({
    satirlar: z.array(
      z.object({
        belgeId: z.string(),
        baslik: z.string(),
        ozelgeNo: nullableText,
        tarih: nullableText,
        kanunNo: nullableText,
        kanunAdi: nullableText,
        maddeler: z.array(z.string()),
        alinti: alintiSchema,
        basKesik: z.boolean(),
        sonKesik: z.boolean(),
        surumNo: count.nullable(),
        not: notSchema.nullable(),
      }),
    ),
    toplam: count,
    sayfa: count,
    sayfaSayisi: count,
    secenekler: z.object({
      kanunlar: z.array(z.object({ kanunNo: z.string(), kanunAdi: nullableText, adet: count })),
      enEskiTarih: nullableText,
      enYeniTarih: nullableText,
      toplamOzelge: count,
    }),
    kaynak: z.object({ kaynak: z.string(), sonGuncelleme: nullableText }),
    ileti: z.string(),
    uyarilar: z.array(z.string()),
    yz: yzSchema,
    agAcik: z.boolean(),
    hukukiNot: z.string(),
  }),
});
/**
 * The whole reply of the list, with its filter options and paging, not a single ruling.
 */
export type OzelgeListesi = z.output<typeof mevzuatOzelgeListe.output>;

/**
 * A citation keeps its label and law number even when depoda is null, so it can still be shown as
 * text; only one with both ids in depoda has an article to open.
 */
export const mevzuatOzelgeGetir = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.ozelgeGetir',
  description: 'Bir özelgenin metnini, künyesini ve depodaki maddelere bağlanan atıflarını verir.',
  input: z.object({ belgeId: idSchema }),
  output: z.object({
    belgeId: z.string(),
    baslik: z.string(),
    ozelgeNo: nullableText,
    tarih: nullableText,
    kanunNo: nullableText,
    kanunAdi: nullableText,
    metin: z.string(),
    /** The text was cut when it was downloaded. */
    kisaltildi: z.boolean(),
    kunye: kunyeSchema,
    atiflar: z.array(
      z.object({
        etiket: z.string(),
        kanunNo: z.string(),
        maddeEtiketi: z.string(),
        anahtar: z.string(),
        /** "kunye": the text names no law here, so it means the one that the ruling is about. */
        kesinlik: z.enum(['acik', 'kunye']),
        depoda: z.object({ belgeId: z.string(), maddeId: z.string() }).nullable(),
      }),
    ),
    not: notSchema.nullable(),
    yz: yzSchema,
    hukukiNot: z.string(),
  }),
});
export type OzelgeDetayi = z.output<typeof mevzuatOzelgeGetir.output>;

/**
 * Exported, unlike the other limits here, so that code elsewhere can use the same number.
 */
export const LONGEST_NOTE = 2000;

/**
 * One call serves both targets: hedefTuru tells which kind of id hedefId is, and satirRef names
 * the row within it. satirRef is trimmed first, so one made only of blanks fails the minimum of 1.
 * A changed note must carry the surum that was read, or it looks like a new one.
 */
export const mevzuatNotKaydet = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.notKaydet',
  description: 'Bir araştırma kaynağına ya da özelgeye yazılan notu ve durumu kaydeder.',
  input: z.object({
    hedefTuru: z.enum(['arastirma', 'ozelge']),
    hedefId: idSchema,
    satirRef: z.string().trim().min(1).max(SHORT_TEXT),
    metin: optionalText(LONGEST_NOTE, `Not en fazla ${LONGEST_NOTE} karakter olabilir.`),
    durum: z.enum(MEVZUAT_SATIR_NOT_DURUMLARI),
    /** The note as the caller read it; left out for a new one. */
    surum: versionSchema.optional(),
  }),
  output: notSchema,
});

/**
 * The tuple keeps the separate type of each contract; add a new procedure here as well as
 * declaring it.
 */
export const mevzuatArastirmaContracts = [
  mevzuatArastirmaYap,
  mevzuatArastirmaListe,
  mevzuatArastirmaGetir,
  mevzuatOzelgeListe,
  mevzuatOzelgeGetir,
  mevzuatNotKaydet,
] as const;
