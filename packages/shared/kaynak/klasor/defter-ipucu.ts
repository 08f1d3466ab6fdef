/*
 * Guesses the kind of books from what a year's file holds. A filled book table decides first, then
 * journal lines together with a chart of accounts; otherwise the value is null. The result is
 * marked as needing confirmation in every case.
 */
import { z } from 'zod';
import type { DosyaOzeti } from './dosya-ozeti.ts';

export const defterIpucuSchema = z.object({
  deger: z.enum(['serbest_meslek', 'isletme', 'bilanco']).nullable(),
  dogrulama: z.literal('dogrulanmali'),
  gerekce: z.string(),
});
type DefterIpucu = z.output<typeof defterIpucuSchema>;

const hint = (deger: DefterIpucu['deger'], gerekce: string): DefterIpucu => ({
  deger,
  dogrulama: 'dogrulanmali',
  gerekce,
});

/** Which book a year's file seems to keep. */
export function defterIpucuOf(
  fisSatiri: number | null,
  hasChart: boolean,
  books: DosyaOzeti['defterTablolari'],
  vknTuru: 'VKN' | 'TCKN' | null,
): DefterIpucu {
  for (const [rol, name] of [
    ['serbest_meslek', 'Serbest meslek'],
    ['isletme', 'İşletme'],
  ] as const) {
    // A table whose row count is null counts as empty. If both kinds are filled, 'serbest_meslek'
    // wins because it is tried first.
    const filled = books.find((book) => book.rol === rol && (book.satir ?? 0) > 0);
    if (filled)
      return hint(
        rol,
        `${name} defteri adına benzeyen dolu bir tablo var (${filled.table}); tablo adı tahminidir, doğrulanmalı.`,
      );
  }
  if (!fisSatiri || !hasChart)
    return hint(null, 'Defter türü için yeterli ipucu bulunamadı. Bilgi bekleniyor.');
  // A personal identity number only adds a caution to the text; the value stays 'bilanco'.
  const person =
    vknTuru === 'TCKN' ? ' Mükellef gerçek kişi görünüyor; işletme veya basit usul de olabilir.' : '';
  return hint(
    'bilanco',
    `Tekdüzen hesap planı ve yevmiye kaydı var, işletme / serbest meslek tablosu görülmedi; bilanço esası olası.${person} Doğrulanmalı.`,
  );
}
