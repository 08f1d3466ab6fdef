/*
 * Describes a long download of rulings that runs in the background, with one procedure to ask how
 * far it is, one to start or go on and one to stop. All three answer with the same state, so a
 * screen can put any answer in place of the one it holds and then keep asking with ozelgeTamDurum.
 * The call that starts the work therefore doesn't wait for its end.
 */
import { z } from 'zod';
import { OZELGE_TAM_DURUMLARI } from '../../mevzuat/tarama/ozelge-tam.ts';
import { defineProcedure } from '../define.ts';
import { nullableText, optionalDate } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';

const count = z.int();

/**
 * Two states are added to the shared list for this answer. The totals toplamSayfa and yuzde can be
 * null, unlike the running counters: an unknown total must not be shown as 0.
 */
const ozelgeTamDurumSchema = z.object({
  durum: z.enum([...OZELGE_TAM_DURUMLARI, 'yarida', 'yok']),
  kanunNolari: z.array(z.string()),
  baslangic: nullableText,
  bitis: nullableText,
  baslama: nullableText,
  guncelleme: nullableText,
  suankiAy: nullableText,
  sonTamamlananAy: nullableText,
  okunanSayfa: count,
  okunan: count,
  yeni: count,
  degismeyen: count,
  atlanan: count,
  toplamSayfa: count.nullable(),
  yuzde: count.nullable(),
  ileti: z.string(),
  surdurulebilir: z.boolean(),
  agAcik: z.boolean(),
  sayfaBeklemeMs: count,
  ayBeklemeMs: count,
});

export const ozelgeTamDurum = defineProcedure({
  name: 'mevzuat.ozelgeTamDurum',
  description: 'Bir dönemin tüm özelgelerini indiren işin nerede olduğunu söyler.',
  input: z.object({}),
  output: ozelgeTamDurumSchema,
  ...MEVZUAT_READ,
});

const MOST_LAWS = 50;
/**
 * Stays a text, so leading zeros are kept. Trimming comes first: " 193 " passes as 193, while
 * "193/A" and a number of seven digits are refused.
 */
const lawNumber = z
  .string()
  .trim()
  .regex(/^\d{1,6}$/, 'Kanun numarası yalnız rakamlardan oluşur (örn. 193).');

/**
 * With devam set the other fields are still parsed, so a malformed law number fails the call even
 * then. A missing list becomes an empty one. The permission stands after the spread so that it
 * wins over one the spread may bring.
 */
export const ozelgeTamBaslat = defineProcedure({
  name: 'mevzuat.ozelgeTamBaslat',
  description:
    'Seçilen kanunların bir dönemdeki tüm özelgelerini arka planda indirir ya da yarım kalan indirmeyi sürdürür.',
  input: z.object({
    /** Goes on with the last download; the other fields are not looked at then. */
    devam: z.boolean().default(false),
    kanunNolari: z
      .array(lawNumber)
      .max(MOST_LAWS, `Bir seferde en çok ${MOST_LAWS} kanun seçilebilir.`)
      .default([]),
    baslangic: optionalDate,
    bitis: optionalDate,
  }),
  output: ozelgeTamDurumSchema,
  ...MEVZUAT_WRITE,
  permission: 'import',
});

export const ozelgeTamIptal = defineProcedure({
  name: 'mevzuat.ozelgeTamIptal',
  description:
    'Süren özelge indirmesini durdurur; kaydedilen özelgeler kalır ve indirme sonra sürdürülebilir.',
  input: z.object({}),
  output: ozelgeTamDurumSchema,
  ...MEVZUAT_WRITE,
  permission: 'import',
});

export const ozelgeTamContracts = [ozelgeTamDurum, ozelgeTamBaslat, ozelgeTamIptal] as const;
