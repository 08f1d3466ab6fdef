import { defined } from '../../money/defined.ts';
import { guardNumbers } from '../../rapor/degerlendirme/number-guard.ts';
import { formatInteger } from '../../text/display.ts';
import type { AciklamaKaynagi } from './istek.ts';

export const YZ_METIN_SINIRI = defined(
  1500,
  'Program yöntemi: kısa özet ekranda kaydırmadan okunur; daha uzunu kaynakların yerine geçmeye başlar.',
  '2026-01-01',
);

/** "[3]" cites the third source; a longer number in brackets is a statement. */
const ATIF = /\[(\d{1,3})\]/g;

export type CiktiDenetimi = { ok: true; metin: string } | { ok: false; neden: string };

const refused = (neden: string): CiktiDenetimi => ({ ok: false, neden });

/**
 * Lets a generated text through that cites only the given sources and says no number that isn't in `izinli`. The
 * sources' own numbers are no statements: with twelve sources an invented "%10" would pass.
 */
export function yzCiktisiniDogrula(
  uretilen: string,
  kaynaklar: readonly Pick<AciklamaKaynagi, 'no'>[],
  izinli: readonly string[],
): CiktiDenetimi {
  const metin = uretilen.replaceAll('\r\n', '\n').trim();
  const limit = YZ_METIN_SINIRI.value;
  if (!metin) return refused('Yapay zekâ katmanı boş yanıt verdi.');
  if (metin.length > limit)
    return refused(`Üretilen metin ${formatInteger(limit)} karakter sınırını aştığı için gösterilmedi.`);
  const cited = new Set([...metin.matchAll(ATIF)].map(([, no]) => Number(no)));
  if (!cited.size) return refused('Üretilen metin kaynak atfı ([n]) taşımadığı için gösterilmedi.');
  const unknown = [...cited].filter((no) => !kaynaklar.some((source) => source.no === no));
  if (unknown.length)
    return refused(
      `Üretilen metin kaynak listesinde olmayan atıf içerdiği için gösterilmedi (${unknown.map((no) => `[${no}]`).join(', ')}).`,
    );
  const { ok, unknownNumbers } = guardNumbers(metin.replace(ATIF, ' '), izinli);
  if (!ok)
    return refused(
      `Üretilen metin, kaynakta bulunmayan sayı içerdiği için gösterilmedi (${unknownNumbers.join(', ')}). Sayı bekçisi metni reddetti.`,
    );
  return { ok: true, metin };
}
