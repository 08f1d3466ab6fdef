/*
 * Declares the calls that report the state of the local legislation store, open a stored
 * document's official page and download tax rulings into the store. The status reply brings the
 * totals, the daily check, the sources and the latest issue together, so one call can fill a
 * summary screen. The other two act on their own: one takes a document id, the other a list of law
 * numbers.
 */
import { z } from 'zod';
import { MEVZUAT_DENETIM_DURUM_ADLARI, MEVZUAT_DENETIM_KIPLERI } from '../../mevzuat/tarama/denetim.ts';
import { defineProcedure } from '../define.ts';
import { idSchema, nullableText } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';

const count = z.int();
/**
 * Object.keys is typed as string[], so the cast restores the exact key names that z.enum needs for
 * a narrow type. Taking them from the table of names means that a state added there is accepted by
 * sonDurum too.
 */
const checkKinds = Object.keys(MEVZUAT_DENETIM_DURUM_ADLARI) as (keyof typeof MEVZUAT_DENETIM_DURUM_ADLARI)[];

/**
 * sonDenetimZamani and sonBasariliZamani are separate because a check can fail: the first may be
 * later than the second. sonGazete is null when there is no issue to show. Its mukerrer is only a
 * yes or no, not the running number that mevzuatBugun uses, and ogeSayisi gives the full count, as
 * ogeler is cut short.
 */
export const mevzuatDurum = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.durum',
  description: 'Yerel mevzuat deposunun özetini, kaynakların durumunu ve son Resmî Gazete sayısını verir.',
  input: z.object({}),
  output: z.object({
    ozet: z.object({
      belgeSayisi: count,
      surumSayisi: count,
      maddeSayisi: count,
      gazeteSayisi: count,
      aramaSatiri: count,
      turBazinda: z.array(z.object({ tur: z.string(), turAdi: z.string(), adet: count })),
      sonErisim: nullableText,
      enYeniGazeteTarihi: nullableText,
    }),
    denetim: z.object({
      kip: z.enum(MEVZUAT_DENETIM_KIPLERI),
      saat: z.string(),
      ayarSurumu: count,
      sonDenetimZamani: nullableText,
      sonBasariliZamani: nullableText,
      sonDurum: z.enum(checkKinds).nullable(),
      sonIleti: nullableText,
      bugunDenetlendi: z.boolean(),
    }),
    kaynaklar: z.array(
      z.object({
        kod: z.string(),
        ad: z.string(),
        aciklama: z.string(),
        durum: z.enum(['hazir', 'hata', 'denenmedi', 'ag_kapali']),
        sonDeneme: nullableText,
        ileti: nullableText,
      }),
    ),
    sonGazete: z
      .object({
        tarih: z.string(),
        sayi: count,
        mukerrer: z.boolean(),
        ogeSayisi: count,
        erisimTarihi: z.string(),
        /** The first ones only. */
        ogeler: z.array(
          z.object({
            bolum: z.string(),
            altBaslik: nullableText,
            tur: z.string(),
            turAdi: z.string(),
            baslik: z.string(),
            kanunNo: nullableText,
          }),
        ),
      })
      .nullable(),
    agAcik: z.boolean(),
    hukukiNot: z.string(),
  }),
});
export type MevzuatDurumDto = z.output<typeof mevzuatDurum.output>;

/**
 * Takes the id of a document instead of an address, so the caller does not choose the page
 * directly. ok can only be true, which means that a failure has to be reported by an error and not
 * by false.
 */
export const mevzuatKaynakAc = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.kaynakAc',
  description: 'Bir mevzuat belgesinin resmî sayfasını varsayılan tarayıcıda açar.',
  input: z.object({ belgeId: idSchema }),
  output: z.object({ ok: z.literal(true) }),
});

/**
 * Checked before duplicates are dropped, so 21 entries fail even if they name a single law.
 */
const MOST_LAWS = 20;
const MOST_PAGES = 20;

/**
 * Numbers are trimmed one by one, then the Set keeps the first of each: "193", " 193 " and "5520"
 * become "193" and "5520". The transform stands last because min and max belong to the array
 * schema and are not available after it. Without sayfaSayisi 2 pages are read.
 */
export const mevzuatOzelgeIndir = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'import',
  name: 'mevzuat.ozelgeIndir',
  description: 'Seçilen kanunların en yeni özelgelerini Gelir İdaresi listesinden indirip depoya yazar.',
  input: z.object({
    kanunNolari: z
      .array(
        z
          .string()
          .trim()
          .regex(/^\d{1,6}$/, 'Kanun numarası yalnız rakamlardan oluşur (örn. 193).'),
      )
      .min(1, 'En az bir kanun numarası yazın (örn. 193).')
      .max(MOST_LAWS, `Bir seferde en çok ${MOST_LAWS} kanun seçilebilir.`)
      .transform((numbers) => [...new Set(numbers)]),
    sayfaSayisi: z
      .int()
      .min(1, 'En az 1 sayfa okunur.')
      .max(MOST_PAGES, `Bir seferde en çok ${MOST_PAGES} sayfa okunur.`)
      .default(2),
  }),
  output: z.object({
    ileti: z.string(),
    sayfaSayisi: count,
    okunan: count,
    yeni: count,
    degismeyen: count,
    atlanan: count,
    bulunamayanKanunlar: z.array(z.string()),
  }),
});

export const mevzuatDepoContracts = [mevzuatDurum, mevzuatKaynakAc, mevzuatOzelgeIndir] as const;
