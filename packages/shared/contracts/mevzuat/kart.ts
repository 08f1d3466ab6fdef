/*
 * Describes a card for one change of the law and the two writes on it: saving a review, and asking
 * for a short explanation. Both writes name the card by the same id and version pair and give the
 * whole card back, which includes the new surum for the next write. The explanation may come back
 * without a card, so its caller has to look at durum and ileti first.
 */
import { z } from 'zod';
import { MEVZUAT_KART_DURUMLARI, ONCEKI_DURUMLARI } from '../../mevzuat/kart/adlar.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, versionSchema } from '../fields.ts';
import { MEVZUAT_WRITE } from './access.ts';

const texts = z.array(z.string());

/**
 * A replaced word has no kind of its own: turning 10 into 15 takes a cikarildi piece and an
 * eklendi piece. The keys here are kind and text, while the article comparison in metin.ts uses
 * tur and metin, so the two kinds of piece can't be swapped.
 */
export const farkParcasiSchema = z.object({
  kind: z.enum(['ayni', 'eklendi', 'cikarildi']),
  text: z.string(),
});

/** A change of the law as users see it. */
export const kartSchema = z.object({
  id: z.string(),
  surum: z.int(),
  sira: z.int(),
  tur: z.enum(['degisiklik', 'elle']),
  bolumBasligi: z.string(),
  bolumTuruAdi: z.string(),
  atif: z.string(),
  hedef: z
    .object({
      tur: z.string(),
      turAdi: z.string(),
      no: nullableText,
      ad: nullableText,
      tarih: nullableText,
      rgTarihi: nullableText,
      rgSayisi: nullableText,
    })
    .nullable(),
  konumEtiketi: nullableText,
  maddeAnahtari: nullableText,
  islem: nullableText,
  islemAdi: nullableText,
  eskiIbare: nullableText,
  yeniIbare: nullableText,
  ibareYeri: nullableText,
  capaIbare: nullableText,
  yeniMetin: nullableText,
  yururlukTarihi: nullableText,
  yururlukNotu: nullableText,
  kaynakMetin: z.string(),
  elleNedeni: nullableText,
  notlar: texts,
  oncekiDurum: z.enum(ONCEKI_DURUMLARI),
  oncekiIletisi: z.string(),
  hedefBelgeId: nullableText,
  oncekiSurumNo: z.int().nullable(),
  oncekiSha256: nullableText,
  onceki: nullableText,
  yeniHali: nullableText,
  yeniEtiketi: z.string(),
  fark: z.array(farkParcasiSchema),
  oncekiNotlar: texts,
  incelemeDurumu: z.enum(MEVZUAT_KART_DURUMLARI),
  incelemeDurumAdi: z.string(),
  kullaniciNotu: nullableText,
  aciklama: nullableText,
});
export type KartDto = z.output<typeof kartSchema>;

const LONGEST_NOTE = 4000;
/**
 * A plain set of fields, not a schema, so that one write can spread it among further fields and
 * the other can wrap it as its whole input.
 */
const card = { kartId: idSchema, surum: versionSchema };

/**
 * Both review fields may be left out, and a note left out arrives as undefined, which is not the
 * empty text that clears it. Trimming runs before the length check: 4000 letters with spaces
 * around them pass, and a note of blanks arrives as empty.
 */
export const mevzuatKartIncele = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.kartIncele',
  description: 'Bir değişiklik kartının inceleme durumunu ve inceleyenin notunu kaydeder.',
  input: z.object({
    ...card,
    incelemeDurumu: z.enum(MEVZUAT_KART_DURUMLARI).optional(),
    /** An empty one clears the note. */
    kullaniciNotu: z
      .string()
      .trim()
      .max(LONGEST_NOTE, `Not en fazla ${LONGEST_NOTE} karakter olabilir.`)
      .optional(),
  }),
  output: kartSchema,
});

/**
 * The input has no place for a text, so a caller can ask for an explanation but can't supply one.
 * A refusal is an ordinary answer with its own durum, not a failed call.
 */
export const mevzuatKartAciklamaUret = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.kartAciklamaUret',
  description:
    'Açıklama katmanından kart için kısa bir metin ister; kaynağında bulunmayan sayı içeren metni reddeder.',
  input: z.object(card),
  output: z.object({
    durum: z.enum(['kapali', 'reddedildi', 'uretildi']),
    ileti: z.string(),
    kart: kartSchema.nullable(),
  }),
});

export const mevzuatKartContracts = [mevzuatKartIncele, mevzuatKartAciklamaUret] as const;
