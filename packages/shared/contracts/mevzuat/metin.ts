/*
 * Describes the reading side of the stored texts: searching, listing documents, listing the
 * versions of one, comparing two versions and opening an article. Nothing here writes. The answers
 * feed one another: a search hit or a listed document gives the belgeId, mevzuatSurumler gives the
 * version ids that mevzuatKarsilastir and mevzuatMadde take, and the anahtar of a hit or of the
 * table of contents picks the article. Small schemas for marked text, document heads and version
 * heads are shared, so a change to one of them reaches several answers.
 */
import { z } from 'zod';
import { MEVZUAT_TURLERI_DTO } from '../../mevzuat/kayit/kinds.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { MEVZUAT_READ } from './access.ts';

const count = z.int();
const text = z.string();
const inForce = z.enum(['yururlukte', 'mulga']);
/**
 * Text cut into pieces with a flag on those to be marked, so the marking travels as data and no
 * markup has to be put into the text of the law. Search hits, the article found by its number and
 * the opened article share this shape.
 */
const parcalar = z.array(z.object({ metin: text, vurgu: z.boolean() }));

/**
 * The full head of a document. The shorter lists in mevzuatAra and mevzuatBelgeler write out their
 * own fields and call the id belgeId, so a field added here doesn't appear in them.
 */
const belgeSchema = z.object({
  id: text,
  tur: text,
  turAdi: text,
  numara: nullableText,
  ad: text,
  kurum: nullableText,
  yayimTarihi: nullableText,
  resmiGazeteTarihi: nullableText,
  resmiGazeteSayisi: nullableText,
  yururlukDurumu: inForce,
  erisimTarihi: text,
  kaynakBaglantisiVar: z.boolean(),
  kaynakAdi: text,
});

/** As the search screen's address names it: what isn't known is read as not given. */
const shortText = text.max(200, 'En fazla 200 karakter yazın.').optional();
/**
 * The filters are plain texts and not enums or dates, so an old or mistyped address still parses:
 * an unknown word in tur doesn't fail the call here, though it does in mevzuatBelgeler. What does
 * fail is length, from 201 characters on. A missing q becomes the empty text.
 */
const aramaGirdisi = z.object({
  q: text.max(200, 'Arama en fazla 200 karakter olabilir.').default(''),
  tur: shortText,
  kurum: shortText,
  bas: shortText,
  bit: shortText,
  yururluk: shortText,
  yontem: shortText,
});

/**
 * Two kinds of result stand side by side. The field atif is for a question that names an article:
 * null is a different answer from an object with bulundu false, which has an ileti to show, and
 * its belge and madde can be null separately. The hits in sonuclar are passages, so they alone
 * carry basKesik and sonKesik for a cut at either end. Since gosterilen and toplam are separate, a
 * screen can tell that it shows a part.
 */
export const mevzuatAra = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.ara',
  description: 'Depodaki belgelerin güncel metinlerinde arar; madde numarası yazılan soruda o maddeyi verir.',
  input: aramaGirdisi,
  output: z.object({
    sorgu: text,
    ileti: text,
    uyarilar: z.array(text),
    gosterilen: count,
    toplam: count,
    atif: z
      .object({
        bulundu: z.boolean(),
        ileti: text,
        belge: belgeSchema.nullable(),
        madde: z
          .object({
            anahtar: text,
            maddeEtiketi: text,
            baslik: nullableText,
            yururluk: inForce,
            parcalar,
          })
          .nullable(),
      })
      .nullable(),
    belgeler: z.array(
      z.object({
        belgeId: text,
        turAdi: text,
        numara: nullableText,
        ad: text,
        maddeSayisi: count,
        yururlukDurumu: inForce,
      }),
    ),
    sonuclar: z.array(
      z.object({
        maddeId: text,
        belgeId: text,
        belgeAdi: text,
        turAdi: text,
        numara: nullableText,
        belgeTarihi: nullableText,
        anahtar: text,
        maddeEtiketi: text,
        baslik: nullableText,
        yururluk: inForce,
        parcalar,
        basKesik: z.boolean(),
        sonKesik: z.boolean(),
      }),
    ),
  }),
});
/**
 * Taken from the contract itself, so the type follows the output schema and needs no second
 * definition.
 */
export type AramaYaniti = z.output<typeof mevzuatAra.output>;

/**
 * Gives the choices together with their counts. The values tur and kurum are what the filters of
 * the same names in mevzuatAra take.
 */
export const mevzuatAramaSecenekleri = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.aramaSecenekleri',
  description: 'Aramanın daraltılabileceği belge türlerini ve kurumları verir.',
  input: z.object({}),
  output: z.object({
    turler: z.array(z.object({ tur: text, turAdi: text, adet: count })),
    kurumlar: z.array(z.object({ kurum: text, adet: count })),
    belgeSayisi: count,
  }),
});

/**
 * Here tur is checked against the known kinds, so an unknown one is refused; null and a missing
 * value both pass as no kind. The list in turler has the same shape as in mevzuatAramaSecenekleri.
 */
export const mevzuatBelgeler = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.belgeler',
  description: 'Depodaki belgeleri, metni en çok değişenden başlayarak verir.',
  input: z.object({
    tur: z.enum(MEVZUAT_TURLERI_DTO).nullish(),
    /** Words of the name, or the number. */
    ara: text.max(200, 'En fazla 200 karakter yazın.').default(''),
  }),
  output: z.object({
    belgeler: z.array(
      z.object({
        belgeId: text,
        turAdi: text,
        numara: nullableText,
        ad: text,
        yururlukDurumu: inForce,
        surumSayisi: count,
        ilkErisim: nullableText,
        sonErisim: nullableText,
      }),
    ),
    /** More than are listed. */
    toplam: count,
    turler: z.array(z.object({ tur: text, turAdi: text, adet: count })),
  }),
});

/**
 * Counts articles, not words. An article that lost its force has a count of its own, because that
 * is a change of standing and not a removal from the text.
 */
const farkOzeti = z.object({
  degisenMadde: count,
  eklenenMadde: count,
  cikarilanMadde: count,
  mulgaOlanMadde: count,
});

/**
 * The difference is summed up in counts only; the changed words come from mevzuatKarsilastir,
 * which takes two of the ids given here.
 */
export const mevzuatSurumler = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.surumler',
  description: 'Bir belgenin saklanan sürümlerini, her birinin bir öncekinden farkıyla verir.',
  input: z.object({ belgeId: idSchema }),
  output: z.object({
    belge: belgeSchema,
    /** The newest first. */
    surumler: z.array(
      z.object({
        id: text,
        surumNo: count,
        guncel: z.boolean(),
        erisimTarihi: text,
        maddeSayisi: count,
        /** None of the first one. */
        farkOzeti: farkOzeti.nullable(),
      }),
    ),
    hukukiNot: text,
  }),
});

/**
 * Used for whole articles and for their paragraphs. The word pieces below have no degisti, since a
 * changed word is told by a removed piece and an added one.
 */
const farkDurumu = z.enum(['ayni', 'degisti', 'eklendi', 'cikarildi']);
/**
 * One article in two versions, told on three levels: the article, its paragraphs and the pieces of
 * each paragraph. The flags mulgaOldu and yenidenYururluge stand apart from durum, so a change of
 * force can be told whatever happened to the words. The former heading is kept beside the present
 * one so that a renamed article can show both.
 */
const maddeFarkSchema = z.object({
  anahtar: text,
  etiket: text,
  baslik: nullableText,
  oncekiBaslik: nullableText,
  durum: farkDurumu,
  mulgaOldu: z.boolean(),
  yenidenYururluge: z.boolean(),
  fikralar: z.array(
    z.object({
      durum: farkDurumu,
      sira: count,
      parcalar: z.array(z.object({ tur: z.enum(['ayni', 'eklendi', 'cikarildi']), metin: text })),
    }),
  ),
  eklenenKelime: count,
  cikarilanKelime: count,
  yeniIbareler: z.array(
    z.object({
      turAdi: text,
      tarih: nullableText,
      kanunNo: nullableText,
      yururlukTarihi: nullableText,
      ham: text,
    }),
  ),
});
export type MaddeFarkDto = z.output<typeof maddeFarkSchema>;

/**
 * The least that names a version. mevzuatMadde extends it with guncel, and for the opened version
 * with ustBilgi as well, so a field added here shows up in both procedures.
 */
const versionSide = z.object({ id: text, surumNo: count, erisimTarihi: text });

/**
 * The ids are checked one by one and not against each other, so the same version given twice
 * passes the parsing. Which one counts as the older is settled by the field it is sent in. The
 * flag sinirli tells that farklar was limited, so the counts in ozet should not be worked out
 * again from that list.
 */
export const mevzuatKarsilastir = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.karsilastir',
  description: 'Bir belgenin iki sürümünü madde madde karşılaştırır.',
  input: z.object({ belgeId: idSchema, oncekiSurumId: idSchema, yeniSurumId: idSchema }),
  output: z.object({
    onceki: versionSide,
    yeni: versionSide,
    ozet: z.object({
      degisti: count,
      eklendi: count,
      cikarildi: count,
      ayni: count,
      mulgaOlan: count,
      eklenenKelime: count,
      cikarilanKelime: count,
    }),
    farklar: z.array(maddeFarkSchema),
    sinirli: z.boolean(),
    ileti: text,
  }),
});

/** Where an article is: `surumId` only of a text that isn't the current one. */
const maddeYeri = z.object({ belgeId: text, surumId: nullableText, anahtar: text });

/**
 * Opens with as little as a belgeId, since the other fields have a meaning when absent. In the
 * answer madde can be null while the document, its versions and the table of contents are still
 * there, so a screen can offer another article beside the ileti. A reference made by this article
 * may have no hedef to go to, but one that points to it always has, because it comes from an
 * article that has a place.
 */
export const mevzuatMadde = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.madde',
  description:
    'Bir belgenin içindekilerini ve bir maddesini; değişiklik notları, atıfları ve ona atıf yapan maddelerle verir.',
  input: z.object({
    belgeId: idSchema,
    /** The current one without it. */
    surumId: idSchema.nullish(),
    /** The first article without it. */
    anahtar: text.max(40).nullish(),
    /** Its words are marked in the text. */
    q: text.max(200).default(''),
  }),
  output: z.object({
    belge: belgeSchema,
    surum: versionSide.extend({ guncel: z.boolean(), ustBilgi: nullableText }),
    surumler: z.array(versionSide.extend({ guncel: z.boolean() })),
    icindekiler: z.array(z.object({ anahtar: text, etiket: text, baslik: nullableText, yururluk: inForce })),
    madde: z
      .object({
        anahtar: text,
        etiket: text,
        baslik: nullableText,
        yururluk: inForce,
        parcalar,
        ibareler: z.array(
          z.object({
            turAdi: text,
            kapsam: nullableText,
            tarih: nullableText,
            kanunNo: nullableText,
            maddeNo: nullableText,
            yururlukTarihi: nullableText,
          }),
        ),
        atiflar: z.array(
          z.object({
            metin: text,
            /** "Gelir Vergisi Kanunu, Madde 40"; of an unknown article why it can't be shown. */
            aciklama: text,
            hedef: maddeYeri.nullable(),
          }),
        ),
        atifVerenler: z.array(
          z.object({ belgeAdi: text, maddeEtiketi: text, atifMetni: text, hedef: maddeYeri }),
        ),
        atifVerenSinirli: z.boolean(),
        onceki: nullableText,
        sonraki: nullableText,
      })
      .nullable(),
    /** Why no article is shown. */
    ileti: nullableText,
    hukukiNot: text,
  }),
});
export type MaddeYaniti = z.output<typeof mevzuatMadde.output>;

/**
 * The order has no meaning for the calls. The constant assertion makes this a tuple that keeps the
 * type of each contract, and index.ts spreads it into mevzuatOperations; a procedure defined above
 * but left out here would not get there.
 */
export const mevzuatMetinContracts = [
  mevzuatAra,
  mevzuatAramaSecenekleri,
  mevzuatBelgeler,
  mevzuatSurumler,
  mevzuatKarsilastir,
  mevzuatMadde,
] as const;
