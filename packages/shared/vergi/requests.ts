import { z } from 'zod';
import { adatInputSchema } from './adat/input.ts';
import { binekOtoInputSchema } from './binek/input.ts';
import { damgaInputSchema } from './damga/input.ts';
import {
  amortismanInputSchema,
  reeskontInputSchema,
  yenidenDegerlemeInputSchema,
} from './degerleme/inputs.ts';
import { gelirInputSchema } from './gelir/input.ts';
import { indirimliKvInputSchema } from './indirimli-kv-input.ts';
import { kdvIadeInputSchema, kdvInputSchema, makbuzInputSchema } from './kdv/inputs.ts';
import { geciciVergiInputSchema, kurumlarInputSchema } from './kurumlar/inputs.ts';
import { mtvInputSchema } from './mtv/input.ts';
import { tesvikInputSchema } from './tesvik-input.ts';
import type { VergiAraci } from './tools.ts';
import { finansmanInputSchema, transferFiyatInputSchema } from './uyum/inputs.ts';

export const VERGI_GIRDILERI = {
  kurumlar: kurumlarInputSchema,
  gelir: gelirInputSchema,
  kdv: kdvInputSchema,
  damga: damgaInputSchema,
  mtv: mtvInputSchema,
  yenidenDegerleme: yenidenDegerlemeInputSchema,
  finansman: finansmanInputSchema,
  binekOto: binekOtoInputSchema,
  tesvik: tesvikInputSchema,
  makbuz: makbuzInputSchema,
  adat: adatInputSchema,
  geciciVergi: geciciVergiInputSchema,
  kdvIade: kdvIadeInputSchema,
  amortisman: amortismanInputSchema,
  reeskont: reeskontInputSchema,
  transferFiyat: transferFiyatInputSchema,
  indirimliKv: indirimliKvInputSchema,
} as const satisfies Record<VergiAraci, z.ZodType>;

/** A tool's input as its contract accepted it, and as a caller may write it. */
export type VergiGirdisi<Arac extends VergiAraci> = z.output<(typeof VERGI_GIRDILERI)[Arac]>;
export type YazilanGirdi<Arac extends VergiAraci> = z.input<(typeof VERGI_GIRDILERI)[Arac]>;

const request = <Arac extends VergiAraci>(arac: Arac) =>
  z.object({ arac: z.literal(arac), girdi: VERGI_GIRDILERI[arac] });

export const vergiHesapIstegiSchema = z.discriminatedUnion('arac', [
  request('kurumlar'),
  request('gelir'),
  request('kdv'),
  request('damga'),
  request('mtv'),
  request('yenidenDegerleme'),
  request('finansman'),
  request('binekOto'),
  request('tesvik'),
  request('makbuz'),
  request('adat'),
  request('geciciVergi'),
  request('kdvIade'),
  request('amortisman'),
  request('reeskont'),
  request('transferFiyat'),
  request('indirimliKv'),
]);
export type VergiHesapIstegi = z.output<typeof vergiHesapIstegiSchema>;
