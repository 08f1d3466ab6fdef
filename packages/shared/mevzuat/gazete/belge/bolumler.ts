import { FOLDED_MONTH_NAMES } from '../../../text/dates.ts';
import { foldChars } from '../../../text/folding.ts';
import { gazeteSayisiAdi } from '../sayi-adi.ts';
import { bolumBasligiBul } from './basliklar.ts';
import { kurumSatiriMi } from './kurum.ts';
import type { GazeteOgeTuru } from './turler.ts';
import { buyukHarfliMi, GAZETE_TARIHI, isoTarih, MADDE_BASI } from './yazim.ts';

export interface GazeteUstBilgisi {
  tarih: string | null;
  sayi: string | null;
}

export function gazeteUstBilgisi(text: string): GazeteUstBilgisi {
  const folded = foldChars(text.normalize('NFC'));
  const [, day, month = '', year] = GAZETE_TARIHI.exec(folded) ?? [];
  const [, number, repeated, which] =
    /sayi ?: ?(\d{4,6})(?!\d)( ?\((?:(\d+) ?\. ?)?mukerrer\))?/.exec(folded) ?? [];
  return {
    tarih: day && year ? isoTarih(day, FOLDED_MONTH_NAMES.indexOf(month) + 1, year) : null,
    sayi: number ? gazeteSayisiAdi(number, repeated ? Number(which ?? 1) : 0) : null,
  };
}

/** A stretch of an issue under one of its own headings. */
export interface HamBolum {
  tur: GazeteOgeTuru;
  satirlar: string[];
}

/** What follows the last line of a title that ends in "KANUN" or "TEBLİĞ", but never a heading of the Gazette. */
const FOLLOWS_TITLE = /^(?:kanun no|kabul tarihi|kararname numarasi|\()/;
/** A line of a title that breaks off: "… 375 SAYILI / KANUN / HÜKMÜNDE …". */
const OPEN_TITLE = /\b(?:sayili|ve|ile|veya|bazi|dair|hakkinda|iliskin|yapilmasina)$/;
/** An entry of the contents, which repeat the headings. */
const CONTENTS_ENTRY = /^[-–—]/;

export function ustBolumlereAyir(lines: readonly string[], turIpucu?: GazeteOgeTuru | null): HamBolum[] {
  const sections: HamBolum[] = [{ tur: turIpucu ?? 'diger', satirlar: [] }];
  for (const [index, line] of lines.entries()) {
    const heading = turIpucu ? null : bolumBasligiBul(line);
    const next = heading && foldChars(lines.find((text, at) => at > index && text) ?? '');
    const before = heading && foldChars(lines.findLast((text, at) => at < index && text) ?? '');
    const isTitle =
      next && (FOLLOWS_TITLE.test(next) || MADDE_BASI.test(next) || OPEN_TITLE.test(before ?? ''));
    if (!heading || !next || isTitle) {
      sections.at(-1)?.satirlar.push(line);
    } else if (heading.tur && !CONTENTS_ENTRY.test(next)) {
      sections.push({ tur: heading.tur, satirlar: [] });
    }
  }
  return sections.filter(({ satirlar }) => satirlar.some(Boolean));
}

const MOST_HEADING_LINES = 9;
const ENDS_HEADING = /^(?:kanun no|kabul tarihi|karar sayisi)/;
const DECISION_NUMBER = /^\( *sayi *:/;

export function baslikSatirlariniAl(
  lines: readonly string[],
  start: number,
): { baslik: string[]; sonraki: number } {
  const baslik: string[] = [];
  let index = start;
  for (; index < lines.length && baslik.length < MOST_HEADING_LINES; index++) {
    const line = lines[index] ?? '';
    if (!line) continue;
    const folded = foldChars(line);
    if (MADDE_BASI.test(folded) || ENDS_HEADING.test(folded)) break;
    if (!buyukHarfliMi(line) && !DECISION_NUMBER.test(folded)) break;
    baslik.push(line);
  }
  return { baslik, sonraki: index };
}

/** How far into a text its number may stand. */
const HEAD_OF_BODY = 6;

export function turuTahminEt(heading: string, body: readonly string[]): GazeteOgeTuru {
  const title = foldChars(heading);
  const numbered = body
    .filter(Boolean)
    .slice(0, HEAD_OF_BODY)
    .some((line) => foldChars(line).startsWith('kanun no'));
  // Titles name the kinds that they amend as well: "… Kanun Hükmünde Kararnamede Değişiklik Yapılmasına Dair Kanun".
  if (numbered || /\bkanunu?$/.test(title.trim())) return 'kanun';
  if (title.includes('kanun hukmunde kararname')) return 'khk';
  if (title.includes('cumhurbaskanligi kararname')) return 'cbk';
  if (title.includes('yonetmelig')) return 'yonetmelik';
  if (/\bteblig/.test(title)) return 'teblig';
  return /\btuzug/.test(title) ? 'tuzuk' : 'diger';
}

/** One law, regulation, communiqué… of an issue. */
export interface GazeteBelgesi {
  tur: GazeteOgeTuru;
  baslikSatirlari: string[];
  /** Who issued it. */
  kurum: string | null;
  govde: string[];
}

/** "Kanun No. 7576", which stands between a law's title and its first article. */
export function kanunNumarasi({ govde }: Pick<GazeteBelgesi, 'govde'>): string | null {
  const head = govde.filter(Boolean).slice(0, HEAD_OF_BODY);
  const numbers = head.flatMap((line) => /^kanun no\D{0,5}(\d+)/.exec(foldChars(line))?.[1] ?? []);
  return numbers[0] ?? null;
}

const ISSUED_BY_INSTITUTION: ReadonlySet<GazeteOgeTuru> = new Set([
  'yonetmelik',
  'teblig',
  'tuzuk',
  'genelge',
  'cb_karari',
  'kurul_karari',
]);
/** Decisions have numbers too, and several of them may stand under one heading. */
const NUMBERED: ReadonlySet<GazeteOgeTuru> = new Set(['kanun', 'khk', 'cbk', 'cb_karari']);
const NUMBER_LINE = /^(?:kanun no|kanun hukmunde kararname no|kararname numarasi|karar sayisi)/;

function belgelerKurumlardan({ tur, satirlar }: HamBolum): GazeteBelgesi[] {
  const starts = satirlar.flatMap((line, index) => (kurumSatiriMi(line) ? [index] : []));
  return starts.map((start, order) => {
    const lines = satirlar.slice(start, starts[order + 1]);
    const { baslik, sonraki } = baslikSatirlariniAl(lines, 1);
    const kurum = (lines[0] ?? '').replace(/:$/, '').trim();
    return { tur, kurum, baslikSatirlari: baslik, govde: lines.slice(sonraki) };
  });
}

const MOST_TITLE_LINES = 6;
/** Its signature, or the line that names the decision to which its rules are attached. */
const ENDS_DECISION = /^(?:cumhurbaskani|.* karari(?:nin)? eki(?: karar)?)$/;

/** From its number upwards over the lines of its title, as far as the Gazette's own heading. */
function titleStart(lines: readonly string[], numberLine: number): number {
  let start = numberLine;
  let taken = 0;
  for (let index = numberLine - 1; index >= 0 && taken < MOST_TITLE_LINES; index--) {
    const line = lines[index] ?? '';
    if (!line) continue;
    if (!buyukHarfliMi(line) || ENDS_DECISION.test(foldChars(line))) break;
    if (taken > 0 && bolumBasligiBul(line)) break;
    start = index;
    taken++;
  }
  return start;
}

/** A decision's title stands below its signature, above its first article. */
function kararBasligi(body: readonly string[]): string[] {
  const title: string[] = [];
  const first = body.findIndex((line) => MADDE_BASI.test(foldChars(line)));
  for (const line of body.slice(0, Math.max(0, first)).reverse()) {
    if (!line) continue;
    if (!buyukHarfliMi(line) || ENDS_DECISION.test(foldChars(line))) break;
    title.unshift(line);
  }
  return title;
}

function belgelerNumaralardan({ tur, satirlar }: HamBolum): GazeteBelgesi[] {
  const numbers = satirlar.flatMap((line, index) => (NUMBER_LINE.test(foldChars(line)) ? [index] : []));
  const starts = numbers.map((index) => titleStart(satirlar, index));
  return numbers.map((number, order) => {
    const above = satirlar.slice(starts[order], number).filter(Boolean);
    const govde = satirlar.slice(number, starts[order + 1]);
    const isTitle = above.length !== 1 || !bolumBasligiBul(above[0] ?? '');
    return {
      tur,
      kurum: null,
      baslikSatirlari: isTitle && above.length ? above : kararBasligi(govde),
      govde,
    };
  });
}

/** `baslikIpucu` names a text that has no title of its own. */
export function belgeleriBol(section: HamBolum, baslikIpucu?: string | null): GazeteBelgesi[] {
  const issued = ISSUED_BY_INSTITUTION.has(section.tur) ? belgelerKurumlardan(section) : [];
  if (issued.length) return issued;
  const numbered = NUMBERED.has(section.tur) ? belgelerNumaralardan(section) : [];
  if (numbered.length) return numbered;

  const { baslik, sonraki } = baslikSatirlariniAl(section.satirlar, 0);
  const baslikSatirlari = baslik.length || !baslikIpucu ? baslik : [baslikIpucu];
  const govde = section.satirlar.slice(sonraki);
  // The index may list a law under another heading; its own number tells.
  const isLaw = kanunNumarasi({ govde }) !== null;
  const tur = isLaw || section.tur === 'diger' ? turuTahminEt(baslikSatirlari.join(' '), govde) : section.tur;
  return [{ tur, kurum: null, baslikSatirlari, govde }];
}
