import { formatNaceDigits } from '../../sirket/companies/nace.ts';
import { foldChars } from '../../text/folding.ts';

/** Upper case with the Turkish letters as plain ones, place by place. */
export const foldAsciiUpper = (text: string): string => foldChars(text).toUpperCase();

const KIND_TITLES = [
  ['vergi_levhasi', /VERGI\s+LEVHASI/],
  ['mukellefiyet_durum', /MUKELLEFIYET\s+DURUM\s+BELGESI/],
  ['faaliyet_belgesi', /FAALIYET\s+BELGESI/],
  ['kurumlar_vergisi_beyannamesi', /KURUMLAR\s+VERGISI\s+BEYANNAMESI/],
  ['gelir_vergisi_beyannamesi', /GELIR\s+VERGISI\s+BEYANNAMESI/],
] as const;

export type VergiBelgesiTuru = (typeof KIND_TITLES)[number][0] | 'bilinmiyor';

/** What a document of the tax office is, by its title. */
export const kindOf = (foldedText: string): VergiBelgesiTuru =>
  KIND_TITLES.find(([, title]) => title.test(foldedText))?.[0] ?? 'bilinmiyor';

const SEPARATORS = /^[\s:.\-–—|]+/;

const restAfter = (line: string, labelEnd: number) => line.slice(labelEnd).replace(SEPARATORS, '').trim();

/** The lines below a label in which its value may stand. */
const linesBelow = (lines: readonly string[], index: number) =>
  lines
    .slice(index + 1, index + 3)
    .map((line) => line.trim())
    .filter(Boolean);

/** What stands behind a label, or on the first filled line below it. */
export const valueAfter = (lines: readonly string[], index: number, labelEnd: number): string =>
  restAfter(lines[index] ?? '', labelEnd) || (linesBelow(lines, index)[0] ?? '');

export interface CodeAndName {
  /** In dotted form: "47.11.01". */
  code: string;
  name: string | null;
}

/** Reads "47.11.01 - Süpermarket". */
export function splitCodeAndName(text: string): CodeAndName | null {
  const found = text.trim().match(/^((?:\d{2}[.\s]?){1,2}\d{1,2})(?!\.?\d)\s*[-–—:|]?\s*(.*)$/s);
  const code = found?.[1] && formatNaceDigits(found[1]);
  const name = found?.[2]?.replace(/\s+/g, ' ').trim() || null;
  // In the table below stand calendar years: four plain digits are a code only with its name.
  const isYear = /^\d{4}$/.test(found?.[1]?.trim() ?? '') && !/^\p{L}/u.test(name ?? '');
  return code && !isYear ? { code, name } : null;
}

export interface BelgeFaaliyeti extends CodeAndName {
  /** The line of the label. */
  evidence: string;
}

const LONGEST_EVIDENCE = 200;
/** In a narrow column the label "ANA FAALİYET KODU VE ADI" ends on the value's line. */
const REST_OF_LABEL = /^(?:kodu\s+)?(?:ve\s+)?(?:ad[ıi]\s+)?(?:[:–-]\s*)?/iu;

const isMain = ({ evidence }: BelgeFaaliyeti) => /ANA FAALIYET/.test(foldAsciiUpper(evidence));
const isWhole = ({ code }: CodeAndName) => code.length === '47.11.01'.length;

/** The activities that stand behind a label or on the two lines below it, each code once; others give way to the main one. */
export function activityFromLabel(
  lines: readonly string[],
  foldedLines: readonly string[],
  label: RegExp,
): BelgeFaaliyeti[] {
  const activities = new Map<string, BelgeFaaliyeti>();
  for (const [index, folded] of foldedLines.entries()) {
    const found = folded.match(label);
    const line = lines[index];
    if (!found || line === undefined) continue;
    const values = [restAfter(line, (found.index ?? 0) + found[0].length), ...linesBelow(lines, index)];
    const [first, ...listed] = values.flatMap(
      (value) => splitCodeAndName(value.replace(REST_OF_LABEL, '')) ?? [],
    );
    for (const activity of first ? [first, ...listed.filter(isWhole)] : [])
      if (!activities.has(activity.code))
        activities.set(activity.code, { ...activity, evidence: line.trim().slice(0, LONGEST_EVIDENCE) });
  }
  const all = [...activities.values()];
  return all.some(isMain) ? all.filter(isMain) : all;
}
