/*
 * Declares two contracts for explaining legislation: one asks for a generated summary of a
 * research or a ruling, the other answers a question from the lines of a single report. Generated
 * text is optional in both: a status says whether it was made, refused or switched off, and the
 * text itself is nullable.
 */
import { z } from 'zod';
import { MEVZUAT_RAPOR_KAYNAK_ADLARI } from '../../mevzuat/aciklama/adlar.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, versionSchema } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';

/** Whether generated texts are offered, as details and lists carry it. */
export const yzSchema = z.object({ acik: z.boolean(), ileti: z.string() });

/**
 * hedef decides which fields are needed: "arastirma" takes an id and a version, "ozelge" just a
 * document id. A refusal is a normal answer with durum "reddedildi", so test that before using
 * ozet.
 */
export const mevzuatOzetUret = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.ozetUret',
  description:
    'Bir araştırmanın ya da özelgenin kısa özetini yapay zekâ katmanından ister; kaynak atfı taşımayan ve kaynaklarda olmayan sayı içeren metni reddeder.',
  input: z.discriminatedUnion('hedef', [
    z.object({ hedef: z.literal('arastirma'), arastirmaId: idSchema, surum: versionSchema }),
    z.object({ hedef: z.literal('ozelge'), belgeId: idSchema }),
  ]),
  output: z.object({
    durum: z.enum(['kapali', 'reddedildi', 'uretildi']),
    ileti: z.string(),
    ozet: nullableText,
  }),
});

const LONGEST_QUESTION = 500;
/**
 * Object.keys is typed as string[]; the cast brings back the literal keys, so that kaynak is
 * inferred as one of them and a report added to the map is accepted at once.
 */
const kaynaklar = Object.keys(MEVZUAT_RAPOR_KAYNAK_ADLARI) as (keyof typeof MEVZUAT_RAPOR_KAYNAK_ADLARI)[];

/**
 * The matching lines are returned apart from yz, so the answer is usable when no text was
 * generated. The question is trimmed before it is measured: blanks alone fail, and 500 characters
 * still pass.
 */
export const mevzuatRaporSorusu = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.raporSorusu',
  description: 'Bir mevzuat raporuna sorulan soruyu yalnız o raporun satırlarından yanıtlar.',
  input: z.object({
    kaynak: z.enum(kaynaklar),
    /** The id of the research or the analysis, or the bulletin's month. */
    kimlik: z.string().trim().min(1).max(40),
    soru: z
      .string()
      .trim()
      .min(1, 'Sorunuzu yazın.')
      .max(LONGEST_QUESTION, `Soru en fazla ${LONGEST_QUESTION} karakter olabilir.`),
    /** A generated short answer is wanted too. */
    yzKullan: z.boolean().default(false),
  }),
  output: z.object({
    rapor: z.object({ baslik: z.string(), satirSayisi: z.int() }),
    satirlar: z.array(
      z.object({
        no: z.int(),
        atif: z.string(),
        bolum: z.string(),
        metin: z.string(),
        eslesen: z.array(z.string()),
      }),
    ),
    terimler: z.array(z.string()),
    ileti: z.string(),
    yz: z.object({
      durum: z.enum(['kullanilmadi', 'kapali', 'uretildi', 'reddedildi']),
      ileti: z.string(),
      yanit: nullableText,
    }),
    hukukiNot: z.string(),
  }),
});
export type RaporYaniti = z.output<typeof mevzuatRaporSorusu.output>;

export const mevzuatAciklamaContracts = [mevzuatOzetUret, mevzuatRaporSorusu] as const;
