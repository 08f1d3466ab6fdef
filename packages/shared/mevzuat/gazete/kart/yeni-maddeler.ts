import { maddeTuruOnekten, noTemizle } from '../../kayit/madde-anahtari.ts';
import { ALINTI_AC, ALINTI_KAPA } from '../belge/yazim.ts';
import type { MaddeBasvurusu } from './konum.ts';

const HEADING = /^\s*((?:(?:EK|GEÇİCİ|MÜKERRER)\s+)*)MADDE\s+(\d{1,3}(?:\s*\/\s*[A-ZÇĞİÖŞÜ])?)\s*[-–—]/;

function headingOf(line: string): MaddeBasvurusu | null {
  const [, prefix = '', number = ''] = HEADING.exec(line) ?? [];
  const no = noTemizle(number);
  return no ? { tur: maddeTuruOnekten(prefix), no } : null;
}

const HEADING_LINES = 3;

/** The article that quoted wording opens with, below its title. */
export function yeniMaddeBasvurusu(block: string): MaddeBasvurusu | null {
  for (const line of block.split('\n').slice(0, HEADING_LINES)) {
    const found = headingOf(line);
    if (found) return found;
  }
  return null;
}

export interface YeniMadde {
  madde: MaddeBasvurusu;
  metin: string;
}

/** A title stands above its article and is no sentence. */
const isTitle = (line: string) => !/[.,;”]$/.test(line) && !/^(?:\(?\d+\)|\p{L}\))/u.test(line);

/** Quoted wording cut into the articles that it holds; an article quoted within one is part of it. */
export function yeniMaddeleriAyir(block: string): YeniMadde[] {
  const lines = block.split('\n');
  const starts: { line: number; madde: MaddeBasvurusu }[] = [];
  let depth = 0;
  for (const [index, line] of lines.entries()) {
    const madde = depth === 0 ? headingOf(line) : null;
    if (madde) {
      let first = index;
      while (first > (starts.length ? (starts.at(-1)?.line ?? 0) + 1 : 0) && isTitle(lines[first - 1] ?? ''))
        first--;
      starts.push({ line: starts.length ? first : 0, madde });
    }
    depth = Math.max(0, depth + line.split(ALINTI_AC).length - line.split(ALINTI_KAPA).length);
  }
  return starts.map(({ line, madde }, order) => ({
    madde,
    metin: lines.slice(line, starts[order + 1]?.line).join('\n'),
  }));
}
