/*
 * Checks a calculation request, which is a tool's key with its input, and names the period it is
 * saved under. The input types and the request union both derive from one table of schemas, so in
 * a parsed request `arac` settles the type of `girdi`. The period label relies on that narrowing.
 */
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

/**
 * The type parameter keeps the key as a literal, which ties each member of the union to its own
 * schema.
 */
const request = <Arac extends VergiAraci>(arac: Arac) =>
  z.object({ arac: z.literal(arac), girdi: VERGI_GIRDILERI[arac] });

/**
 * Listed by hand, so a tool added to VERGI_GIRDILERI is refused as a request until it also stands
 * here.
 */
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

/** The period under which a calculation is saved and found again. */
export function periodLabelOf({ arac, girdi }: VergiHesapIstegi, asOf: string): string {
  switch (arac) {
    case 'kdv':
      // The first seven characters of the date: 2025-03-14 is saved under 2025-03.
      return girdi.mod === 'donem' ? girdi.donem : girdi.hesapTarihi.slice(0, 'YYYY-MM'.length);
    case 'damga':
    case 'makbuz':
      return girdi.hesapTarihi;
    case 'mtv':
      return String(girdi.hesapYili);
    case 'tesvik':
      return String(girdi.hesapDonemiYili);
    case 'adat':
      // Without a ledger the input names no year here, so the year of `asOf` stands in.
      return girdi.kaynak === 'muavin' && girdi.muavin
        ? String(girdi.muavin.yil)
        : asOf.slice(0, 'YYYY'.length);
    case 'geciciVergi':
      // The latest period counts, in whatever order they come: periods 1 and 3 of 2025 give
      // 2025-Ç3. An empty list would make the maximum -Infinity, so at least one period is needed.
      return `${girdi.yil}-Ç${Math.max(...girdi.donemler.map(({ donem }) => donem))}`;
    case 'reeskont':
      return girdi.degerlemeTarihi;
    case 'kdvIade':
    case 'indirimliKv':
      return girdi.donem;
    default:
      // Compiles only while each remaining tool's input has a `yil`; one without it needs its own
      // case.
      return String(girdi.yil);
  }
}

/** A tool's key with the input that its own contract accepted. */
export function istekOf<Arac extends VergiAraci>(arac: Arac, girdi: VergiGirdisi<Arac>): VergiHesapIstegi;
/**
 * Nothing is checked at run time: the signature above only binds the input's type to the key, so
 * `girdi` must have been parsed before.
 */
export function istekOf(arac: VergiAraci, girdi: unknown): object {
  return { arac, girdi };
}
