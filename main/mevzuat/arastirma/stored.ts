// A research keeps its sources as they read on its day.
import { z } from 'zod';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { MEVZUAT_TURLERI_DTO } from '#shared/mevzuat/kayit/kinds.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatArastirmalari } from '../../db/schema/index.ts';
import type { MevzuatArastirmasi } from '../../db/stores/mevzuat/research.ts';

/**
 * Accepts null but not a missing key: a field without a value must be stored as null.
 */
const text = z.string().nullable();

/**
 * The shape of one stored source. Apart from the text fields nothing may be null, and a new
 * required field here would make researches saved without it unreadable.
 */
const kaynakSchema = z.object({
  /** The row's notes refer to it. */
  anahtar: z.string(),
  sira: z.number(),
  belgeId: z.string(),
  maddeId: z.string(),
  belgeAdi: z.string(),
  belgeTuru: z.string(),
  numara: text,
  kurum: text,
  belgeTarihi: text,
  maddeTuru: z.string(),
  maddeNo: z.string(),
  maddeAnahtari: z.string(),
  maddeEtiketi: z.string(),
  baslik: text,
  yururluk: z.string(),
  alinti: z.array(z.object({ metin: z.string(), vurgu: z.boolean() })),
  basKesik: z.boolean(),
  sonKesik: z.boolean(),
  resmiUrl: text,
  erisimTarihi: z.string(),
  surumNo: z.number(),
  sha256: z.string(),
  kaynakBicimi: z.string(),
});
export type SakliKaynak = z.output<typeof kaynakSchema>;

const eksikSchema = z.object({
  tur: z.string(),
  no: z.string(),
  neden: z.string(),
  kaynakSayisi: z.number(),
  konudaAnildi: z.boolean(),
});

/**
 * One bad source makes the whole list throw; a shortened list is never returned.
 */
export const okuKaynaklar = ({ kaynaklarJson }: Pick<MevzuatArastirmasi, 'kaynaklarJson'>): SakliKaynak[] =>
  z.array(kaynakSchema).parse(parseJson(kaynaklarJson));

export const okuEksikBelgeler = ({ eksikBelgelerJson }: Pick<MevzuatArastirmasi, 'eksikBelgelerJson'>) =>
  z.array(eksikSchema).parse(parseJson(eksikBelgelerJson));

/**
 * Kinds are checked against today's list, so removing one from MEVZUAT_TURLERI_DTO makes stored
 * researches that used it fail here.
 */
export const okuTurler = ({ turlerJson }: Pick<MevzuatArastirmasi, 'turlerJson'>) =>
  z.array(z.enum(MEVZUAT_TURLERI_DTO)).parse(parseJson(turlerJson));

/**
 * Throws BULUNAMADI for an unknown id, so callers get a row and need no check of their own.
 */
export function arastirmayiAl(db: Db, id: string): MevzuatArastirmasi {
  const research = findById({ db }, mevzuatArastirmalari, id);
  if (!research) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Araştırma kaydı'));
  return research;
}
