// The list of what an issue of the Official Gazette holds, as its site shows it.
import { isValidIsoDate } from '../../../dates/iso-date.ts';
import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { foldChars } from '../../../text/folding.ts';
import { type GazeteOgeTuru, gazeteOgeTuru } from '../../gazete/belge/turler.ts';
import { isoTarih } from '../../gazete/belge/yazim.ts';
import { decodeHtmlEntities, inlineText } from '../../metin/html-text.ts';
import { KaynakBicimiHatasi } from '../hatalar.ts';
import { trTarihiIso } from '../tarih.ts';

export interface FihristOgesi {
  /** From 1, in the order of the page. */
  sira: number;
  bolum: string;
  altBaslik: string | null;
  tur: GazeteOgeTuru;
  baslik: string;
  url: string;
  /** Only of a law. */
  kanunNo: string | null;
}

/** A day's repeated issue, which has an index of its own. */
export interface MukerrerSayi {
  tarih: string;
  no: number;
}

export interface GazeteFihristi {
  tarih: string;
  sayi: number;
  /** 0 for the issue itself, 1 for the day's first repeated one. */
  mukerrer: number;
  pdfUrl: string | null;
  oncekiTarih: string | null;
  sonrakiTarih: string | null;
  ogeler: FihristOgesi[];
  /** The repeated issues to which the page leads: those of its day and the latest of any day. */
  mukerrerler: MukerrerSayi[];
}

const KAYNAK = 'Resmî Gazete fihristi';
const refuse = (neden: string): never => {
  throw new KaynakBicimiHatasi(KAYNAK, neden);
};

export function parseGazeteFihristi(html: string): GazeteFihristi {
  const heading = headingOf(html) ?? refuse('Gazete tarih ve sayı başlığı (spanGazeteTarih) bulunamadı.');
  const issue =
    gazeteBasligiCoz(heading) ??
    refuse(
      `Gazete başlığı "${inlineText(heading)}" beklenen "GG Ay YYYY Tarihli ve NNNNN Sayılı" biçiminde değil.`,
    );
  const ogeler = itemsOf(html);
  const links = linksOf(html);
  const titled = (title: string) => links.find((link) => link.title === title)?.href ?? null;
  const pdfUrl = links.find(({ id }) => id === 'btnPdfGoruntule')?.href ?? titled('PDF Görüntüle');
  return {
    ...issue,
    mukerrer: repeatedNo([pdfUrl, ogeler[0]?.url]) ?? Number(issue.mukerrer),
    pdfUrl,
    oncekiTarih: gunAdresindenTarih(titled('Önceki Sayı')),
    sonrakiTarih: gunAdresindenTarih(titled('Sonraki Sayı')),
    ogeler,
    mukerrerler: repeatedIssues(links),
  };
}

/** A day's own page has the heading in the first place, a page of the archive in the second. */
function headingOf(html: string): string | null {
  const own = /<span\b[^>]*\bid\s*=\s*["']?spanGazeteTarih\b[^>]*>([\s\S]*?)<\/span\s*>/i.exec(html);
  const archived =
    /<div\b[^>]*\bclass\s*=\s*["'][^"']*\bpreview-title\b[^>]*>([\s\S]*?)<(?:br|a|\/div)\b/i.exec(html);
  return (own ?? archived)?.[1] ?? null;
}

const HEADING = /\b(\d{1,2})\s+([a-z]+)\s+(\d{4})\s+tarihli\s+ve\s+(\d+)\s+sayili/;

/** "5 Mart 2025 Tarihli ve 32833 Sayılı Resmî Gazete" */
export function gazeteBasligiCoz(markup: string): { tarih: string; sayi: number; mukerrer: boolean } | null {
  const heading = foldChars(inlineText(markup));
  const [, day = '', month = '', year = '', number] = HEADING.exec(heading) ?? [];
  const tarih = isoTarih(day, FOLDED_MONTH_NAMES.indexOf(month) + 1, year);
  return tarih ? { tarih, sayi: Number(number), mukerrer: heading.includes('mukerrer') } : null;
}

/** The files of the second repeated issue are named "20261120M2-1.htm". */
function repeatedNo(addresses: readonly (string | null | undefined)[]): number | null {
  const numbers = addresses.flatMap((address) => /\/\d{8}M(\d{1,2})\b/i.exec(address ?? '')?.[1] ?? []);
  return numbers[0] ? Number(numbers[0]) : null;
}

interface Link {
  id: string | null;
  title: string | null;
  href: string;
}

function attribute(tag: string, name: string): string | null {
  const [, , value] = new RegExp(`\\s${name}\\s*=\\s*(["'])([\\s\\S]*?)\\1`, 'i').exec(tag) ?? [];
  return value === undefined ? null : decodeHtmlEntities(value).trim();
}

const linksOf = (html: string): Link[] =>
  [...html.matchAll(/<a\b[^>]*>/gi)].flatMap(([tag]) => {
    const href = attribute(tag, 'href');
    return href ? [{ id: attribute(tag, 'id'), title: attribute(tag, 'title'), href }] : [];
  });

/** "/24.09.2026" or "fihrist?tarih=2026-09-24" */
export function gunAdresindenTarih(address: string | null): string | null {
  const [, archived = ''] = /[?&]tarih=(\d{4}-\d{2}-\d{2})/.exec(address ?? '') ?? [];
  return isValidIsoDate(archived) ? archived : trTarihiIso(address);
}

const repeatedIssues = (links: readonly Link[]): MukerrerSayi[] =>
  links.flatMap(({ href }) => {
    const no = Number(/[?&]mukerrer=(\d{1,2})\b/.exec(href)?.[1]);
    const tarih = no ? gunAdresindenTarih(href) : null;
    return tarih ? [{ tarih, no }] : [];
  });

const BLOCK =
  /<div\b[^>]*\bclass\s*=\s*["']([^"']*\b(?:html-title|html-subtitle|fihrist-item)\b[^"']*)["'][^>]*>/gi;
const ONE_LINK = /^\s*(<a\b[^>]*>)((?:(?!<a\b)[\s\S])*?)<\/a\s*>\s*$/i;

function itemsOf(html: string): FihristOgesi[] {
  const start = html.search(/\bid\s*=\s*["']?html-content\b/i);
  if (start < 0) refuse('Fihrist alanı (html-content) bulunamadı.');
  const list = html.slice(start);
  const ogeler: FihristOgesi[] = [];
  let bolum = '';
  let altBaslik: string | null = null;
  for (const { 0: tag, 1: names = '', index } of list.matchAll(BLOCK)) {
    const [content = ''] = list.slice(index + tag.length).split(/<\/div\s*>/i, 1);
    if (/\bhtml-title\b/.test(names)) [bolum, altBaslik] = [inlineText(content), null];
    else if (/\bhtml-subtitle\b/.test(names)) altBaslik = inlineText(content);
    else {
      const item = itemOf(content, bolum, altBaslik);
      if (item) ogeler.push({ sira: ogeler.length + 1, ...item });
    }
  }
  if (!ogeler.length)
    refuse('Fihristte hiçbir başlık bulunamadı (fihrist-item); sayfa yapısı değişmiş olabilir.');
  return ogeler;
}

function itemOf(content: string, bolum: string, altBaslik: string | null): Omit<FihristOgesi, 'sira'> | null {
  const [, tag = '', title = ''] = ONE_LINK.exec(content) ?? [];
  const baslik = baslikTemizle(title);
  const url = attribute(tag, 'href') ?? '';
  if (!baslik || !/^https?:\/\//i.test(url)) return null;
  const tur = gazeteOgeTuru(bolum, altBaslik);
  const kanunNo = (tur === 'kanun' && /^(\d{3,5})\s/.exec(baslik)?.[1]) || null;
  return { bolum, altBaslik, tur, baslik, url, kanunNo };
}

/** Titles begin with dashes, notices with a letter and a dash. */
const baslikTemizle = (markup: string): string => inlineText(markup).replace(/^(?:\p{Ll}\s+)?[-–—]+\s*/u, '');

/** By it a changed index is known; which issues stand next to it is not part of an issue. */
export function kanonikGazeteFihristi(fihrist: GazeteFihristi): string {
  const { tarih, sayi, mukerrer, pdfUrl, oncekiTarih, ogeler } = fihrist;
  const items = ogeler.map(({ sira, bolum, altBaslik, tur, baslik, url, kanunNo }) => [
    sira,
    bolum,
    altBaslik,
    tur,
    baslik,
    url,
    kanunNo,
  ]);
  return JSON.stringify([tarih, sayi, mukerrer, pdfUrl, oncekiTarih, items]);
}

/** The form in which an index is stored with its issue. */
export const fihristJsonu = ({ oncekiTarih, sonrakiTarih, ogeler }: GazeteFihristi): string =>
  JSON.stringify({ oncekiTarih, sonrakiTarih, ogeler });

export interface SakliOge {
  sira: number;
  bolum: string;
  altBaslik: string | null;
  baslik: string;
  tur: string;
  kanunNo: string | null;
  url: string;
}

const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null);

/** The items of a stored index; none when it can't be read. */
export function ayiklaFihrist(json: string): SakliOge[] {
  let stored: unknown;
  try {
    stored = JSON.parse(json);
  } catch {
    return [];
  }
  const ogeler = stored && typeof stored === 'object' && 'ogeler' in stored ? stored.ogeler : null;
  if (!Array.isArray(ogeler)) return [];
  return ogeler.flatMap((item: Partial<Record<keyof SakliOge, unknown>> | null, index) => {
    const baslik = textOf(item?.baslik);
    const url = textOf(item?.url);
    if (baslik === null || url === null) return [];
    const { bolum, altBaslik, tur, kanunNo } = item ?? {};
    const place = { sira: index + 1, bolum: textOf(bolum) ?? '', altBaslik: textOf(altBaslik) };
    return [{ ...place, baslik, tur: textOf(tur) ?? '', kanunNo: textOf(kanunNo), url }];
  });
}
