/*
 * Declares the calls for a monthly bulletin: a preview compiled from the month's issues, a mail
 * draft for chosen recipients, and the upkeep of the recipient list. Preview and draft take the
 * same ay, and the draft names its recipients by the ids that the recipient list returns.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText, versionSchema } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';
import { yzSchema } from './aciklama.ts';

/**
 * Whole numbers, used for the totals as well as for a recipient's version.
 */
const count = z.int();

/** Checked where the bulletin is made: its report takes a month as well. */
const ay = z.string().max(20);

/**
 * bos tells that the month has nothing to report, so a caller need not work it out from the
 * counts. The reply already holds the subject and body of the mail, which can be shown before a
 * draft is opened.
 */
export const mevzuatBultenOnizle = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.bultenOnizle',
  description: 'Bir ayın incelenen Resmî Gazete sayılarından derlenen bülteni ve e-posta metnini gösterir.',
  input: z.object({ ay }),
  output: z.object({
    ay: z.string(),
    etiket: z.string(),
    bos: z.boolean(),
    analizler: z.array(
      z.object({
        analizId: z.string(),
        baslik: z.string(),
        tarih: z.string(),
        sayi: nullableText,
        kartSayisi: count,
        elleSayisi: count,
        yeniSayisi: count,
      }),
    ),
    sayilar: z.object({
      gazete: count,
      kart: count,
      elle: count,
      yeni: count,
      incelendi: count,
      notAlindi: count,
      ilgisiz: count,
      gorev: count,
    }),
    eposta: z.object({ konu: z.string(), govde: z.string() }),
    yz: yzSchema,
    ileti: z.string(),
    hukukiNot: z.string(),
  }),
});
/**
 * Parsed form of the preview reply, derived from its schema.
 */
export type BultenOnizlemesi = z.output<typeof mevzuatBultenOnizle.output>;

/**
 * Bounds one draft, not the number of recipients that can be stored.
 */
const MOST_RECIPIENTS = 200;

/**
 * onay must be exactly true; false or a missing value fails with the message given. An unopened
 * mail program is a normal reply, "acilamadi", so check durum even when the call succeeds.
 */
export const mevzuatBultenTaslak = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'export',
  name: 'mevzuat.bultenTaslak',
  description:
    'Bülten için kullanıcının posta programında gizli alıcılı bir ileti taslağı açar; program e-posta göndermez.',
  input: z.object({
    ay,
    aliciIdleri: z.array(idSchema).max(MOST_RECIPIENTS),
    onay: z.literal(true, 'Taslağı açmadan önce onay kutusunu işaretleyin.'),
  }),
  output: z.object({ durum: z.enum(['acildi', 'acilamadi']), ileti: z.string(), aliciSayisi: count }),
});

/**
 * Shared by the list and the save reply, so a saved recipient can replace its row, with the surum
 * for its next change.
 */
const aliciSchema = z.object({
  id: z.string(),
  surum: count,
  ad: z.string(),
  eposta: z.string(),
  aktif: z.boolean(),
});
export type BultenAlicisi = z.output<typeof aliciSchema>;

export const mevzuatBultenAlicilari = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.bultenAlicilari',
  description: 'Aylık bültenin alıcılarını verir.',
  input: z.object({}),
  output: z.object({ alicilar: z.array(aliciSchema) }),
});

/**
 * Adds and changes through one input, hence the optional id and surum. The address pattern admits
 * a single address, so two joined by a comma fail. A missing aktif becomes true: a change to a
 * switched-off recipient must send false to keep it so.
 */
export const mevzuatBultenAliciKaydet = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.bultenAliciKaydet',
  description: 'Bir bülten alıcısını ekler ya da değiştirir.',
  input: z.object({
    id: idSchema.optional(),
    surum: versionSchema.optional(),
    ad: z.string().trim().min(1, 'Alıcının adını yazın.').max(120, 'Ad en fazla 120 karakter olabilir.'),
    eposta: z
      .string()
      .trim()
      .max(200, 'E-posta adresi en fazla 200 karakter olabilir.')
      .regex(z.regexes.email, 'Tek bir e-posta adresini ad@ornek.com biçiminde yazın.'),
    aktif: z.boolean().default(true),
  }),
  output: aliciSchema,
});

export const mevzuatBultenContracts = [
  mevzuatBultenOnizle,
  mevzuatBultenTaslak,
  mevzuatBultenAlicilari,
  mevzuatBultenAliciKaydet,
] as const;
