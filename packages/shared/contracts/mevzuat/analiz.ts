import { z } from 'zod';
import { MEVZUAT_ANALIZ_DURUMLARI } from '../../mevzuat/kart/adlar.ts';
import { defineProcedure } from '../define.ts';
import { nullableText } from '../fields.ts';
import { MEVZUAT_READ } from './access.ts';

const analizOzetiSchema = z.object({
  id: z.string(),
  kaynakTuru: z.string(),
  kaynakAdi: z.string(),
  baslik: z.string(),
  gazeteTarihi: nullableText,
  gazeteSayisi: nullableText,
  durum: z.enum(MEVZUAT_ANALIZ_DURUMLARI),
  durumAdi: z.string(),
  asama: nullableText,
  ilerleme: z.number(),
  hataIletisi: nullableText,
  kartSayisi: z.int(),
  elleSayisi: z.int(),
  /** Its cards that nobody has looked at. */
  yeniSayisi: z.int(),
  olusturma: z.string(),
  bitis: nullableText,
});
export type AnalizOzeti = z.output<typeof analizOzetiSchema>;

export const mevzuatAnalizListe = defineProcedure({
  ...MEVZUAT_READ,
  name: 'mevzuat.analizListe',
  description: 'Resmî Gazete analizlerinin son kayıtlarını durumları ve kart sayılarıyla verir.',
  input: z.object({}),
  output: z.object({
    analizler: z.array(analizOzetiSchema),
    /** Older ones are not in the list. */
    toplam: z.int(),
    agAcik: z.boolean(),
  }),
});

export const mevzuatAnalizContracts = [mevzuatAnalizListe] as const;
