// What is computed from a stored journal. Kept with the journal in this form.
import { z } from 'zod';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { nullableText } from '../fields.ts';

/** Lira as decimal text. */
const money = z.string();

/**
 * This tuple feeds both the type below and the enum in `consistencySchema`, so a state is added or
 * renamed here alone. `as const` keeps the three literals; without it the type would widen to
 * plain string.
 */
export const CONSISTENCY_STATES = ['tutarli', 'fark_var', 'denetlenemedi'] as const;
export type ConsistencyState = (typeof CONSISTENCY_STATES)[number];

/**
 * No key may be absent, so a field added here as required makes a journal record stored earlier
 * without it fail to parse. `money` accepts any string: the decimal form is up to whoever fills
 * `farkliHesaplar`.
 */
export const consistencySchema = z.object({
  durum: z.enum(CONSISTENCY_STATES),
  borcFarki: figureDtoSchema,
  alacakFarki: figureDtoSchema,
  /** Rows that the source told of, less those that were read. */
  kaynakSatirFarki: figureDtoSchema,
  dengesizFisSayisi: figureDtoSchema,
  farkliHesapSayisi: figureDtoSchema,
  farkliHesaplar: z.array(
    z.object({
      kod: z.string(),
      yevmiyeBorc: money,
      yevmiyeAlacak: money,
      mizanBorc: money,
      mizanAlacak: money,
      fark: money,
    }),
  ),
  uyarilar: z.array(z.string()),
});
export type ConsistencyRecord = z.output<typeof consistencySchema>;

/**
 * The enum checks membership alone; the order of the entries plays no part in validation.
 */
export const SEVERITIES = ['bilgi', 'dikkat', 'yuksek', 'kritik'] as const;
export type Severity = (typeof SEVERITIES)[number];

/**
 * Even when `uygulanabilir` is false, the figures and arrays have to be there, the arrays possibly
 * empty. Take the number of negative days from `eksiBakiyeGunSayisi`, not from the length of
 * `eksiGunler`, which falls short once `eksiGunlerKesildi` is true.
 */
export const cashSchema = z.object({
  uygulanabilir: z.boolean(),
  neden: nullableText,
  kasaSatirSayisi: figureDtoSchema,
  hareketGunSayisi: figureDtoSchema,
  eksiBakiyeGunSayisi: figureDtoSchema,
  enDusukBakiye: figureDtoSchema,
  enDusukBakiyeTarihi: nullableText,
  enYuksekBakiye: figureDtoSchema,
  enYuksekBakiyeTarihi: nullableText,
  yilSonuBakiyesi: figureDtoSchema,
  yevmiyeMizanFarki: figureDtoSchema,
  aktifOrani: figureDtoSchema,
  ortakAlacakBakiyesi: figureDtoSchema,
  kasaIleOrtakFisTutari: figureDtoSchema,
  kasaIleOrtakFisAdedi: figureDtoSchema,
  eksiGunler: z.array(z.object({ tarih: z.string(), bakiye: money })),
  /** There are more negative days than are listed. */
  eksiGunlerKesildi: z.boolean(),
  aylar: z.array(
    z.object({
      ay: z.string(),
      borc: money,
      alacak: money,
      hareketSayisi: z.int(),
      aySonuBakiye: money,
      enDusukBakiye: money,
      eksiGunSayisi: z.int(),
    }),
  ),
  enYuksek: z.array(
    z.object({
      tarih: z.string(),
      fisNo: nullableText,
      aciklama: nullableText,
      borc: money,
      alacak: money,
    }),
  ),
  bulgular: z.array(
    z.object({
      kod: z.string(),
      ciddiyet: z.enum(SEVERITIES),
      baslik: z.string(),
      aciklama: z.string(),
      dayanak: z.string(),
    }),
  ),
  /** What the analysis can't tell. */
  sinirlar: z.array(z.string()),
});
export type CashRecord = z.output<typeof cashSchema>;
