import type { NaceEdition } from '../../sirket/companies/nace.ts';
import { isValidTckn, isValidVkn } from '../../sirket/companies/tax-number.ts';
import { textLines } from '../taninma/beyanname/text-lines.ts';
import { readPaper } from './paper.ts';
import {
  activityFromLabel,
  type BelgeFaaliyeti,
  foldAsciiUpper,
  kindOf,
  type VergiBelgesiTuru,
  valueAfter,
} from './satirlar.ts';

/** What a tax plate or another document of the tax office says of a taxpayer. */
export interface VergiBelgesi {
  kind: VergiBelgesiTuru;
  /** The tax or identity number, digits only. */
  vkn: string | null;
  /** A real person has both a tax and an identity number. */
  digerNo?: string | undefined;
  vknChecksumOk: boolean;
  activity: BelgeFaaliyeti | null;
  edition: NaceEdition | null;
  taxOffice: string | null;
  title: string | null;
  /** The last calendar year whose tax a plate shows. */
  lastYear?: number | undefined;
  /** What the user should look at. */
  issues: string[];
}

const NUMBER_LABEL = /(VERGI )?KIMLIK (NO|NUMARASI)|VERGI (NO|NUMARASI)|VKN|TCKN/;
const NUMBER_LABEL_ALONE = /KIMLIK (?:NO|NUMARASI)\b(?![\s:.]*\d)/;
const ACTIVITY_LABEL = /(ANA )?FAALIYET KOD(U|LARI)( VE( AD(I|LARI))?)?|NACE KODU|ANA FAALIYET/;
/** In a table the next column's label follows the title on its line. */
const NEXT_COLUMN = / (ISE BASLAMA TARIHI|(T\.? ?C\.? ?)?(VERGI )?KIMLIK NO|VERGI DAIRESI)\b.*$/;

const EDITION_NAMES: readonly (readonly [RegExp, NaceEdition])[] = [
  [/NACE\s*REV\.?\s*2\.1/, 'nace_rev2_1'],
  [/NACE\s*REV\.?\s*2/, 'nace_rev2'],
  [/US\s*-?\s*97/, 'us97'],
];

/** A declaration names its accountant too. */
const OWN_DOCUMENTS: readonly VergiBelgesiTuru[] = [
  'vergi_levhasi',
  'mukellefiyet_durum',
  'faaliyet_belgesi',
];

const withoutNextColumn = (value: string | null): string | null =>
  value?.slice(0, foldAsciiUpper(value).replace(NEXT_COLUMN, '').length).trim() || null;

const YEARS_LABEL = /\bTAKVIM YIL/;
const YEARS_WITHIN = 12;
/** An amount has separators. */
const YEAR_ALONE = /(?<![\d.,/])20\d\d(?![\d.,/])/g;

function lastYearShown(folded: readonly string[]): number | undefined {
  const at = folded.findIndex((line) => YEARS_LABEL.test(line));
  const table = at < 0 ? '' : folded.slice(at, at + YEARS_WITHIN).join('\n');
  return table.match(YEAR_ALONE)?.map(Number).sort().at(-1);
}

const isValidNumber = (digits: string) => isValidVkn(digits) || isValidTckn(digits);

/** The tax and identity numbers in what stands beside a label; one in groups of digits is told by its check digits. */
function numbersIn(value: string): string[] {
  const whole = value.match(/(?<!\d)\d{10,11}(?!\d)/g);
  const [grouped = ''] = value.match(/^\d(?:[ .]?\d){9,10}(?![ .]?\d)/) ?? [];
  const digits = grouped.replace(/\D/g, '');
  return whole ?? (isValidNumber(digits) ? [digits] : []);
}

/** Reads the text layer or the OCR text of a document of the tax office. */
export function parseFaaliyetBelgesi(text: string): VergiBelgesi {
  const lines = text.split(/\r\n|\r|\n/);
  const folded = lines.map(foldAsciiUpper);
  const wholeText = folded.join('\n');

  const { taxOffice, title } = readPaper(textLines(lines));
  const besideLabels = folded.flatMap((line, index) => {
    const found = line.match(NUMBER_LABEL);
    return found ? valueAfter(lines, index, (found.index ?? 0) + found[0].length) : [];
  });
  // In a table the labels of both numbers stand side by side above them.
  const belowLabels = folded.flatMap((line, index) =>
    line.split(NUMBER_LABEL_ALONE).length > 2 ? (lines[index + 1] ?? []) : [],
  );
  const kind = kindOf(wholeText);
  const numbers = [...besideLabels, ...belowLabels].flatMap(numbersIn);
  const vkn = numbers.find(isValidNumber) ?? numbers[0] ?? null;
  const vknChecksumOk = vkn !== null && isValidNumber(vkn);
  const digerNo = OWN_DOCUMENTS.includes(kind)
    ? numbers.find((number) => isValidNumber(number) && number.length !== vkn?.length)
    : undefined;
  const activities = activityFromLabel(lines, folded, ACTIVITY_LABEL);

  const issues: string[] = [];
  if (!vkn) issues.push('Belgede vergi kimlik numarası bulunamadı.');
  else if (!vknChecksumOk)
    issues.push(`Okunan numaranın (${vkn}) doğrulama basamağı tutmuyor; numarayı belgeden kontrol edin.`);
  if (!activities.length) issues.push('Belgede faaliyet kodu bulunamadı.');
  if (activities.length > 1)
    issues.push('Belgede birden çok faaliyet kodu var; ilki alındı. Ana faaliyeti belgeden kontrol edin.');
  return {
    kind,
    vkn,
    digerNo,
    vknChecksumOk,
    activity: activities[0] ?? null,
    edition: EDITION_NAMES.find(([name]) => name.test(wholeText))?.[1] ?? null,
    taxOffice,
    title: withoutNextColumn(title),
    lastYear: kind === 'vergi_levhasi' ? lastYearShown(folded) : undefined,
    issues,
  };
}
