/*
 * Describes the list of followed laws and articles and the procedures that read it, add to it and
 * switch a user's choice off or on. A row carries the stored choice in secim, and its id and surum
 * are what mevzuatIzlemeDurum takes as secimId and surum, so the list is read before a choice is
 * changed. Both writes answer with a message and no row, so a caller that wants the new state has
 * to read the list again.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, versionSchema } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';
import { belgeSecimi } from './belge-secimi.ts';

const count = z.int();
/**
 * Shared by the stored choice in a row and the input that changes it, so a value read from the
 * list can be sent back as it is.
 */
const state = z.enum(['aktif', 'pasif']);

export const izlemeSatiriSchema = z.object({
  /** Names the row. */
  anahtar: z.string(),
  belgeTur: z.string(),
  belgeNo: z.string(),
  belgeEtiketi: z.string(),
  maddeAnahtari: nullableText,
  ad: z.string(),
  /** The program's mappings, the user's choice, or both. */
  kaynak: z.enum(['parametre', 'kullanici', 'ikisi']),
  acikEtki: count,
  kartSayisi: count,
  sonKartTarihi: nullableText,
  /** The first names of what rests on the row. */
  hedefler: z.array(z.string()),
  hedefSayisi: count,
  yildizli: z.boolean(),
  depoda: z.boolean(),
  /** The user's choice; one taken off the list stays and can be put back. */
  secim: z.object({ id: z.string(), surum: z.int(), durum: state }).nullable(),
});
export type IzlemeSatiri = z.output<typeof izlemeSatiriSchema>;

/**
 * Has no hukukiNot; mevzuatIzleme adds that to its own output, so code typed with IzlemeListesi
 * neither sees nor has to fill it.
 */
export const izlemeListesiSchema = z.object({
  satirlar: z.array(izlemeSatiriSchema),
  sayilar: z.object({ toplam: count, otomatik: count, kullanici: count, yildizli: count }),
});
export type IzlemeListesi = z.output<typeof izlemeListesiSchema>;

export const mevzuatIzleme = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.izleme',
  description: 'İzlenen kanun ve maddeleri, kartları ve açık etkileriyle verir.',
  input: z.object({ pasifleriGoster: z.boolean().default(false) }),
  output: izlemeListesiSchema.extend({ hukukiNot: z.string() }),
});

const answer = z.object({ ileti: z.string() });

export const mevzuatIzlemeEkle = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.izlemeEkle',
  description: 'Bir kanunu ya da maddesini izleme listesine ekler.',
  input: z.object(belgeSecimi),
  output: answer,
});

export const mevzuatIzlemeDurum = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.izlemeDurum',
  description: 'Kullanıcının seçimini izleme listesinden çıkarır ya da geri alır.',
  input: z.object({ secimId: idSchema, surum: versionSchema, durum: state }),
  output: answer,
});

export const mevzuatIzlemeContracts = [mevzuatIzleme, mevzuatIzlemeEkle, mevzuatIzlemeDurum] as const;
