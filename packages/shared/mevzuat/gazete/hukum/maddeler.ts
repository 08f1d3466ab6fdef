import { foldChars } from '../../../text/folding.ts';
import { type MaddeTuru, maddeTuruOnekten } from '../../kayit/madde-anahtari.ts';
import { ALINTI_AC, ALINTI_KAPA, buyukHarfliMi } from '../belge/yazim.ts';

/** An article of the amending text itself. */
export interface DegistiriciMadde {
  /** Provisional articles are counted apart. */
  tur: MaddeTuru;
  no: number;
  /** "MADDE 5" */
  atif: string;
  govde: string;
}

const HEADING = /^((?:(?:EK|GEÇİCİ|MÜKERRER)\s+)*)MADDE\s+(\d+)\s*[-–—]?\s*(.*)$/;

/** Quotation marks that are still open after the line. */
function depthAfter(line: string, depth: number): number {
  let open = depth;
  for (const character of line) {
    if (character === ALINTI_AC) open++;
    else if (character === ALINTI_KAPA && open > 0) open--;
  }
  return open;
}

const MOST_TITLE_WORDS = 3;

/** Without the title of the next article, which stands above that article's heading. */
export function sondakiBasliklariAt(article: string): string {
  const lines = article.split('\n');
  while (lines.length > 1) {
    const last = lines.at(-1)?.trim() ?? '';
    const isTitle =
      last.split(/\s+/).length <= MOST_TITLE_WORDS &&
      /^\p{Lu}/u.test(last) &&
      !/[.:;,”]$/.test(last) &&
      !last.includes(ALINTI_AC);
    if (last && !isTitle) break;
    lines.pop();
  }
  return lines.join('\n');
}

/** Headings inside quoted new wording open no article. */
export function degistiriciMaddeleriBol(body: readonly string[]): DegistiriciMadde[] {
  const articles: { tur: MaddeTuru; no: number; atif: string; lines: string[] }[] = [];
  let depth = 0;
  let lastNo = 0;
  let lastLine = '';
  for (const line of body) {
    const [, prefix = '', no = '', rest = ''] = HEADING.exec(line) ?? [];
    // Where a quotation was never closed, the next article in turn shows that it has ended.
    if (depth > 0 && !prefix && Number(no) === lastNo + 1 && lastLine.endsWith(ALINTI_KAPA)) depth = 0;
    if (no && depth === 0) {
      const atif = `${prefix}MADDE ${no}`.replace(/\s+/g, ' ');
      articles.push({ tur: maddeTuruOnekten(foldChars(prefix)), no: Number(no), atif, lines: [rest] });
      if (!prefix) lastNo = Number(no);
    } else {
      articles.at(-1)?.lines.push(line);
    }
    depth = depthAfter(line, depth);
    if (line) lastLine = line;
  }
  return articles.map(({ lines, ...article }) => ({
    ...article,
    govde: sondakiBasliklariAt(lines.join('\n')),
  }));
}

/** What stands before the first article, or all of a text without articles; its headings and its number aside. */
export function maddesizMetin(body: readonly string[]): DegistiriciMadde {
  const lines: string[] = [];
  let depth = 0;
  for (const line of body) {
    if (depth === 0 && HEADING.test(line)) break;
    const isHead = depth === 0 && (buyukHarfliMi(line) || /^(?:karar sayisi|kanun no)/.test(foldChars(line)));
    lines.push(isHead ? '' : line);
    depth = depthAfter(line, depth);
  }
  return { tur: 'madde', no: 0, atif: 'Metin', govde: lines.join('\n') };
}
