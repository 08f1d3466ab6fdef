/*
 * Looks up the NACE codes for a US-97 code and answers with one match, several candidates or none,
 * each with a message for the user. The built-in table is marked unverified and has no rows, so a
 * call without a table of its own gets 'eslesme_yok'.
 */
import { type Defined, defined } from '../../money/defined.ts';
import { formatNaceDigits } from './nace.ts';

interface MappingTable {
  /** Only a verified table is used. */
  durum: 'dogrulandi' | 'dogrulanmadi';
  /** From a US-97 code to its NACE codes. */
  satirlar: Readonly<Record<string, readonly string[]>>;
  kaynak?: string;
}

export const US97_NACE_MAPPING: Defined<MappingTable> = defined<MappingTable>(
  { durum: 'dogrulanmadi', satirlar: {} },
  'US-97 ile NACE Rev.2 arasındaki resmî eşleme tablosu programda yok.',
  '2026-10-18',
);

export const US97_NO_MAPPING_MESSAGE =
  'Programda US-97 kodlarının NACE karşılığı yok; eşleme yapılmadı. Kodun NACE karşılığını faaliyet belgenizden doğrulayın.';

/**
 * `status` tells the cases apart: a single code is given only for 'eslesti', while 'birden_cok'
 * leaves the choice to the user.
 */
export type Us97Mapping =
  | { status: 'eslesti'; code: string; message: string }
  | { status: 'birden_cok'; candidates: readonly string[]; message: string }
  | { status: 'eslesme_yok'; message: string };

export function mapUs97ToNace(
  typed: string,
  { value: table }: Defined<MappingTable> = US97_NACE_MAPPING,
): Us97Mapping {
  // Input that can't be formatted is kept as typed, so the message can still quote it.
  const code = formatNaceDigits(typed) ?? typed;
  if (table.durum !== 'dogrulandi') return { status: 'eslesme_yok', message: US97_NO_MAPPING_MESSAGE };
  // `Object.hasOwn` keeps typed text such as "constructor" from finding an inherited property.
  const candidates = Object.hasOwn(table.satirlar, code) ? (table.satirlar[code] ?? []) : [];
  const [only, ...others] = candidates;
  // A code with an empty list ends here too, like one that isn't in the table.
  if (!only)
    return {
      status: 'eslesme_yok',
      message: `${code} kodu eşleme tablosunda yok; eşleme yapılmadı. Kodun NACE karşılığını faaliyet belgenizden doğrulayın.`,
    };
  if (others.length)
    return {
      status: 'birden_cok',
      candidates,
      message: `${code} (US-97) kodunun birden çok NACE karşılığı var (${candidates.join(', ')}); hangisinin doğru olduğunu faaliyetinize göre siz seçmelisiniz.`,
    };
  const message = `${code} (US-97) kodunun NACE karşılığı ${only} (${table.kaynak ?? 'eşleme tablosu'}).`;
  return { status: 'eslesti', code: only, message };
}
