import { foldChars } from '../../../text/folding.ts';
import { bolumBasligiBul } from '../../gazete/belge/basliklar.ts';
import { gazeteUstBilgisi } from '../../gazete/belge/bolumler.ts';
import { kurumSatiriMi } from '../../gazete/belge/kurum.ts';
import { sayfaBasiMi } from '../../gazete/belge/satirlar.ts';
import { ALINTI_AC, ALINTI_KAPA, buyukHarfliMi } from '../../gazete/belge/yazim.ts';
import type { MevzuatTuru, Yururluk } from '../../kayit/kinds.ts';
import { anahtarOlustur, type MaddeTuru } from '../../kayit/madde-anahtari.ts';
import type { AyristirilmisMadde, AyristirilmisMevzuat } from '../../kayit/parsed.ts';
import { KaynakBicimiHatasi } from '../hatalar.ts';
import { baslikBul, type MaddeBasligi } from './basliklar.ts';
import { dipnotlariAt } from './dipnotlar.ts';
import { ekliMetinler, maddelerinSonu } from './ekler.ts';
import { kunyeSatiriMi, numaraBul, tarihleriBul, turBelirle } from './kimlik.ts';
import { bolumMu, paragraflar } from './paragraflar.ts';

/** What is known of a text before it is read; it counts where the text itself says nothing. */
export interface MevzuatIpuclari {
  turIpucu?: MevzuatTuru | null;
  numaraIpucu?: string | null;
  adIpucu?: string | null;
}

export const MEVZUAT_METNI = 'mevzuat metni';
/** Texts that may have no articles. */
const MAY_LACK_ARTICLES: ReadonlySet<MevzuatTuru> = new Set(['teblig', 'genelge', 'cb_karari']);

/** Reads a consolidated text into its articles. Fails with a `KaynakBicimiHatasi` when it is none. */
export function parseMevzuatMetni(text: string, ipuclari: MevzuatIpuclari = {}): AyristirilmisMevzuat {
  const printed = paragraflar(text);
  const sayfaBasi = gazeteSayfasininBasi(printed);
  const { tarih, sayi } = gazeteUstBilgisi(sayfaBasi.join('\n'));
  const yayim = tarih ? { resmiGazeteTarihi: tarih, resmiGazeteSayisi: sayi } : {};
  const lines = ortakBasliklariBirlestir(dipnotlariAt(printed.slice(sayfaBasi.length)));
  const quoted = alintiIcindekiler(lines);
  const end = maddelerinSonu(lines);
  const basliklar = baslikBul(lines).filter(({ satir }) => satir < end && !quoted.has(satir));
  if (basliklar.length) {
    const { header, maddeler } = maddelereBol(lines, basliklar);
    return { ...kunyeOku(header, ipuclari), ...yayim, ustBilgi: header.join('\n'), maddeler };
  }
  const kunye = { ...kunyeOku(lines.slice(0, MOST_HEADER_LINES), ipuclari), ...yayim };
  if (!MAY_LACK_ARTICLES.has(kunye.tur) || !lines.length)
    throw new KaynakBicimiHatasi(MEVZUAT_METNI, 'Metinde madde başlığı bulunamadı.');
  return { ...kunye, ustBilgi: '', maddeler: [madde('metin', '1', null, lines.join('\n'), 0)] };
}

/** What a page of the Official Gazette has above a text's name: its day and number, a heading and who issued the text. */
function gazeteSayfasininBasi(lines: readonly string[]): string[] {
  if (!sayfaBasiMi(lines[0] ?? '')) return [];
  const name = lines.findIndex(
    (line) => !sayfaBasiMi(line) && !bolumBasligiBul(line) && !kurumSatiriMi(line),
  );
  return lines.slice(0, Math.max(0, name));
}

/** "MADDE 52-", "53-" and "54- (…)" on lines of their own are one heading. */
function ortakBasliklariBirlestir(lines: readonly string[]): string[] {
  const joined: string[] = [];
  for (const line of lines) {
    const previous = joined.at(-1) ?? '';
    const goesOn = /^\d{1,3}\s*[-–—]\s*(?:\(|\d|$)/.test(line) && baslikBul([previous])[0]?.kalan === '';
    if (goesOn) joined[joined.length - 1] = `${previous} ${line}`;
    else joined.push(line);
  }
  return joined;
}

/**
 * The lines that stand in quoted new wording, whose articles are another text's. New wording begins a paragraph; a mark
 * without its counterpart quotes nothing.
 */
function alintiIcindekiler(lines: readonly string[]): Set<number> {
  const open: { line: number; atStart: boolean }[] = [];
  const quoted = new Set<number>();
  for (const [line, text] of lines.entries()) {
    for (let index = 0; index < text.length; index++) {
      if (text[index] === ALINTI_AC) open.push({ line, atStart: index === 0 });
      if (text[index] !== ALINTI_KAPA) continue;
      const start = open.pop();
      if (!start?.atStart) continue;
      for (let inside = start.line; inside <= line; inside++) quoted.add(inside);
    }
  }
  return quoted;
}

function kunyeOku(header: readonly string[], { turIpucu, numaraIpucu, adIpucu }: MevzuatIpuclari) {
  const text = header.join('\n');
  const ad = adBul(header) || adIpucu || numaraIpucu || 'Adsız metin';
  const tur = turBelirle(ad, text, turIpucu);
  return { tur, numara: numaraBul(text, tur, numaraIpucu), ad, ...tarihleriBul(text) };
}

/** Those of footnotes, and the note of a title's own change, behind a name or a title. */
const MARKS = /(?:\s*(?:\(\d{1,2}\)|\[\d{1,3}\]|\((?:Değişik|Ek)\s+[Bb]aşlık\s*:[^()]*\)))+$/;
const MOST_NAME_LINES = 8;
const LONGEST_NAME = 300;
/** Of a text without articles, whose body may name other laws and issues. */
const MOST_HEADER_LINES = 15;

/** The name stands above the facts or, in communiqués, below them; in capitals it may take several lines. */
function adBul(header: readonly string[]): string {
  const start = header.findIndex((line) => !kunyeSatiriMi(line));
  if (start < 0) return '';
  const lines = header.slice(start, start + MOST_NAME_LINES);
  if ((lines[0]?.length ?? 0) > LONGEST_NAME) return '';
  const capital = buyukHarfliMi(lines[0] ?? '');
  const length = lines.findIndex(
    (line, index) => index > 0 && (!capital || !buyukHarfliMi(line) || kunyeSatiriMi(line) || bolumMu(line)),
  );
  return lines
    .slice(0, length < 0 ? undefined : length)
    .join(' ')
    .replace(MARKS, '');
}

const LONGEST_TITLE = 200;

function baslikGibi(printed: string): boolean {
  const line = printed.replace(MARKS, '');
  if (line.length > LONGEST_TITLE || !/^(?:\p{Lu}|\d{1,2}\s?[.)–-]\s)/u.test(line)) return false;
  return !/[.;,”]$|\.\)$/.test(line) && !kunyeSatiriMi(line);
}

/** "A) Tacir" and "I - Gerçek kişiler" head several articles, as parts do; below them stand "1. …", "a) …" and "aa) …". */
const OUTLINE = [
  /^(?:\p{Lu}|[IVX]+)\s?[).–-]/u,
  /^\d{1,2}\s?[.)–-]\s/,
  /^\p{Ll}\)\s\p{Lu}/u,
  /^\p{Ll}{2}\)\s\p{Lu}/u,
  /^\p{Ll}{3}\)\s\p{Lu}/u,
];
const derinlik = (line: string): number => OUTLINE.findIndex((mark) => mark.test(line));
/** Capitals and Roman numbers may stand above each other and above any title. */
const ustundeMi = (line: string, below: string): boolean =>
  derinlik(line) === 0 || (derinlik(line) > 0 && derinlik(line) < derinlik(below));
const LETTERED = /^\p{Ll}{1,3}\)/u;
const harfliBaslikMi = (line: string): boolean =>
  LETTERED.test(line) && derinlik(line) > 1 && line.length < LONGEST_TITLE && !/[.:;,”]$/.test(line);

/** Whether "a) Fesih kararı" is the next article's title and not the last clause of the one above. */
function harfliBaslikBiter(above: readonly string[]): boolean {
  let top = above.length - 1;
  if (!harfliBaslikMi(above[top] ?? '')) return false;
  while (ustBaslikMi(above[top - 1] ?? '', above[top] ?? '')) top--;
  const text = above[top - 1];
  return !LETTERED.test(above[top] ?? '') || !text || (/[.\])”]$/.test(text) && !LETTERED.test(text));
}

const ustBaslikMi = (line: string, below: string): boolean =>
  ustundeMi(line, below) && (harfliBaslikMi(line) || baslikGibi(line));

/** Parts the title of the next article, and what heads a group of them, from the lines above its heading. */
function basligiAyir(above: readonly string[]): { ustu: string[]; baslik: string | null } {
  const last = above.length - 1;
  const title = above[last] ?? '';
  if (!baslikGibi(title) && !harfliBaslikBiter(above)) return { ustu: [...above], baslik: null };
  // A part's own name stands below its heading.
  const isPart = bolumMu(title) || bolumMu(above[last - 1] ?? '');
  let from = last;
  for (let index = last - 1; index >= 0; index--) {
    const line = above[index] ?? '';
    const outline = index === from - 1 && ustBaslikMi(line, above[from] ?? '');
    if (!outline && !baslikGibi(line)) break;
    if (bolumMu(line) || outline) from = index;
  }
  return {
    ustu: above.slice(0, from),
    baslik: isPart ? null : title.replace(MARKS, '').replace(/(?:\s*\(\d{1,2}\))*\s*:$/, ''),
  };
}

function maddelereBol(
  lines: readonly string[],
  basliklar: readonly MaddeBasligi[],
): { header: string[]; maddeler: AyristirilmisMadde[] } {
  const headings = [...Map.groupBy(basliklar, ({ satir }) => satir)];
  const [first = 0] = headings[0] ?? [];
  const above = lines.slice(0, first);
  // A name in capitals may stand right above the first article.
  const named = buyukHarfliMi(above.at(-1) ?? '');
  const top = named ? { ustu: above, baslik: null } : basligiAyir(above);
  let baslik = top.baslik;
  const maddeler: AyristirilmisMadde[] = [];
  const add = (tur: MaddeTuru, no: string, title: string | null, metin: string) =>
    maddeler.push(madde(tur, no, title, metin, maddeler.length));
  for (const [index, [satir, own]] of headings.entries()) {
    const next = headings[index + 1]?.[0];
    const ekler = next === undefined ? ekliMetinler(lines, satir + 1) : null;
    const body = lines.slice(satir + 1, next ?? ekler?.bas);
    const { ustu, baslik: following } = ekler ? { ustu: body, baslik: null } : basligiAyir(body);
    for (const { tur, no, kalan } of own) add(tur, no, baslik, [kalan, ...ustu].filter(Boolean).join('\n'));
    for (const [at, ek] of (ekler?.metinler ?? []).entries()) add('ekli', `${at + 1}`, ek.baslik, ek.metin);
    baslik = following;
  }
  return { header: top.ustu, maddeler };
}

const madde = (
  tur: MaddeTuru,
  no: string,
  baslik: string | null,
  metin: string,
  index: number,
): AyristirilmisMadde => ({
  sira: index + 1,
  tur,
  no,
  anahtar: anahtarOlustur(tur, no),
  baslik,
  metin,
  yururluk: yururlukOf(metin),
});

/** Also the notes that hold a court's decision with parentheses of its own. */
const NOTE = /\((?:[^()]|\([^()]*\))*\)/g;

/** Repealed as a whole: nothing is left but the notes that say so. */
function yururlukOf(metin: string): Yururluk {
  const notes = foldChars(metin).match(NOTE) ?? [];
  const left = metin.replace(NOTE, '').replace(/[\s.,;–-]/g, '');
  return !left && notes.some((note) => /\b(?:mulga|iptal)\b/.test(note)) ? 'mulga' : 'yururlukte';
}
