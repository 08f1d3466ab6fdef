/*
 * Describes the daily look at the official gazette and at new rulings: reading what was found,
 * running a check at once, and storing whether and when it runs by itself. mevzuatDegisiklikler
 * gives the stored setting with its version in ayar, and mevzuatDenetimAyarla takes the same three
 * values back. Both the reading and the check tell how things went in durum and ileti, so a failed
 * source can be shown without the call failing.
 */
import { z } from 'zod';
import {
  MEVZUAT_DENETIM_DURUM_ADLARI,
  MEVZUAT_DENETIM_KIPLERI,
  SAAT_DESENI,
  TARAMA_DURUMLARI,
} from '../../mevzuat/tarama/denetim.ts';
import { defineProcedure } from '../define.ts';
import { nullableText } from '../fields.ts';
import { MEVZUAT_READ, MEVZUAT_WRITE } from './access.ts';

const count = z.int();
/**
 * The gazette and the rulings each get one of these, so one source can end in hata while the other
 * is tamam.
 */
const step = z.object({ durum: z.enum(['tamam', 'kismen', 'atlandi', 'hata']), ileti: z.string() });

/**
 * Days are the outer level, and a day with okundu false is kept in the list with its ileti. Empty
 * basliklar therefore means that nothing was found only when okundu is true. The counts for today
 * are given beside the list, so a badge needs no walk through gunler.
 */
export const mevzuatDegisiklikler = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.degisiklikler',
  description:
    'Son günlerin Resmî Gazete başlıklarından izlenen kanunlarla ilgili olabilecekleri ve yeni özelgeleri gün gün verir.',
  input: z.object({}),
  output: z.object({
    ileti: z.string(),
    uyarilar: z.array(z.string()),
    tarama: z.object({
      durum: z.enum(TARAMA_DURUMLARI),
      ileti: z.string(),
      zaman: nullableText,
      bugunTarandi: z.boolean(),
      gazete: step,
      ozelge: step,
    }),
    /** Headings and rulings of today that may concern a followed law. */
    bugunSayisi: count,
    izlenenSayisi: count,
    ayar: z.object({ kip: z.enum(MEVZUAT_DENETIM_KIPLERI), saat: z.string(), surum: count }),
    gunler: z.array(
      z.object({
        tarih: z.string(),
        /** No issue of that day was read: nobody knows whether anything changed. */
        okundu: z.boolean(),
        ileti: z.string(),
        basliklar: z.array(
          z.object({
            anahtar: z.string(),
            baslik: z.string(),
            turAdi: z.string(),
            url: z.string(),
            izlenen: z.string(),
            neden: z.string(),
          }),
        ),
        ozelgeler: z.array(
          z.object({
            belgeId: z.string(),
            baslik: z.string(),
            kanunNo: z.string(),
            ozelgeNo: nullableText,
            ozelgeTarihi: nullableText,
          }),
        ),
      }),
    ),
    agAcik: z.boolean(),
    hukukiNot: z.string(),
  }),
});
export type DegisikliklerView = z.output<typeof mevzuatDegisiklikler.output>;

/**
 * Object.keys is typed as plain strings, and z.enum needs the literal names to give a narrow type,
 * hence the assertion. The states follow the keys of the name table: a state added there is
 * accepted here too, and one without a name can't be sent.
 */
const checkKinds = Object.keys(MEVZUAT_DENETIM_DURUM_ADLARI) as (keyof typeof MEVZUAT_DENETIM_DURUM_ADLARI)[];

/**
 * The check is a write, but the permission after the spread sets it to read, so whoever may read
 * can run it. Moved above the spread, it would lose to a permission that MEVZUAT_WRITE brings. The
 * fields sayi and ogeSayisi are null when there is no number to give, which is not the same as 0.
 */
export const mevzuatSimdiDenetle = defineProcedure({
  ...MEVZUAT_WRITE,
  permission: 'read',
  name: 'mevzuat.simdiDenetle',
  description:
    'Bugünün Resmî Gazete fihristini ve izlenen kanunların özelgelerini hemen okur; kapalı otomatik taramada da çalışır.',
  input: z.object({}),
  output: z.object({
    durum: z.enum(checkKinds),
    ileti: z.string(),
    tarih: nullableText,
    sayi: count.nullable(),
    ogeSayisi: count.nullable(),
    izleme: z.object({ eslesen: count, yeniOzelge: count, tarandi: z.boolean(), ileti: z.string() }),
  }),
});

/**
 * The first save sends 0 as surum, so the lower bound must stay at 0 and not 1. The answer gives
 * the new version, which the next save can send without reading again. Only kip and saat are named
 * for the audit; surum is left out.
 */
export const mevzuatDenetimAyarla = defineProcedure({
  ...MEVZUAT_WRITE,
  name: 'mevzuat.denetimAyarla',
  description:
    'Resmî Gazete’nin ve özelgelerin her sabah kendiliğinden taranıp taranmayacağını ve saatini kaydeder.',
  input: z.object({
    kip: z.enum(MEVZUAT_DENETIM_KIPLERI),
    saat: z.string().regex(SAAT_DESENI, 'Saati 08:30 biçiminde yazın.'),
    /** The version that was read; 0 while nothing is stored. */
    surum: z.int().min(0),
  }),
  output: z.object({ surum: count }),
  auditFields: ['kip', 'saat'],
});

export const mevzuatTaramaContracts = [
  mevzuatDegisiklikler,
  mevzuatSimdiDenetle,
  mevzuatDenetimAyarla,
] as const;
