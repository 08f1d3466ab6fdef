// What a text of the law says of itself above its first article.
import { foldChars } from '../../../text/folding.ts';
import type { MevzuatTuru } from '../../kayit/kinds.ts';
import { trTarihiIso } from '../tarih.ts';

/** By name and header; an omnibus law names decree-laws in its name, the Tebligat Kanunu is no communiqué. */
export function turBelirle(ad: string, ustBilgi: string, ipucu?: MevzuatTuru | null): MevzuatTuru {
  const name = foldChars(ad);
  if (/\bkanun numarasi/.test(foldChars(ustBilgi)) || /\bkanunu?$/.test(name)) return 'kanun';
  if (name.includes('kanun hukmunde kararname')) return 'khk';
  if (/\bteblig/.test(name)) return 'teblig';
  if (name.includes('yonetmelig')) return 'yonetmelik';
  if (/\btuzu[kg]/.test(name)) return 'tuzuk';
  if (/\b(?:genelge|sirkuler)/.test(name)) return 'genelge';
  if (name.includes('cumhurbaskanligi kararname')) return 'cbk';
  return ipucu ?? (/\bkanunu?\b/.test(name) ? 'kanun' : 'diger');
}

/** Law 1163 says "Kabul Numarası", the Official Gazette "Kanun No. 7576". */
const OF_LAW = /\b(?:(?:kanun|kabul)\s+numarasi\s*:|kanun no\s*[.:])\s*(\d+)/;
const OF_DECREE_LAW = /\bkararnamenin\s+tarihi\s*:[^\n]*?\bno\s*:\s*(\d+)/;
const SERIAL = /\(\s*sayi\s*:\s*([\d/]+)\s*\)/;
const OF_DECREE = /\bkararname(?:si|sinin|nin)?\s+(?:numarasi|sayisi)\s*:\s*(\d+)/;

export function numaraBul(ustBilgi: string, tur: MevzuatTuru, ipucu?: string | null): string | null {
  const header = foldChars(ustBilgi);
  const patterns = [OF_LAW, OF_DECREE_LAW, SERIAL, ...(tur === 'cbk' ? [OF_DECREE] : [])];
  for (const pattern of patterns) {
    const number = pattern.exec(header)?.[1];
    if (number) return number;
  }
  return ipucu ?? null;
}

const DATE = '\\d{1,2}[/.]\\d{1,2}[/.]\\d{4}';
const ADOPTED = new RegExp(`\\b(?:kabul|kararnamenin)\\s+tarihi\\s*:\\s*(${DATE})`);
/** A text may name several issues: the first published it. Older copies say "R. Gazete". */
const PUBLISHED = new RegExp(
  `\\b(?:resmi|r\\.)\\s*gazete[^\\d]*(${DATE})(?:[^\\d]*?sayi[^\\d]*|\\s*[-–]\\s*)(\\d{1,6})`,
);

export function tarihleriBul(ustBilgi: string) {
  const header = foldChars(ustBilgi);
  const [, published, issue] = PUBLISHED.exec(header) ?? [];
  const resmiGazeteTarihi = trTarihiIso(published);
  return {
    kabulTarihi: trTarihiIso(ADOPTED.exec(header)?.[1]),
    resmiGazeteTarihi,
    resmiGazeteSayisi: (resmiGazeteTarihi && issue) || null,
  };
}

/** A line of the header that is no part of the name; its value may stand on the next one. */
const FACT =
  /^(?:(?:kanun|kabul)\s+numarasi|kabul\s+tarihi|yayimlandigi|(?:resmi|r\.)\s*gazete|kararname\w*|bakanlar kurulu karar\w*|cumhurbaskani karar\w*|dayandigi|dustur|tertip|tarih|sayi|cilt|sayfa)\b.*:|^yayimlandigi|^kanun no\b|^[\d\s/.:–-]+$/;

export const kunyeSatiriMi = (line: string): boolean => FACT.test(foldChars(line));
