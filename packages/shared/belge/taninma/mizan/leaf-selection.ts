import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { debitNetOf } from '../../../analiz/tablolar/lines/sums.ts';
import { D, type Decimal, toMoney, ZERO } from '../../../money/decimal.ts';
import { defined } from '../../../money/defined.ts';
import { recomputeTotals } from './totals.ts';

export const SUBTOTAL_TOLERANCE = defined(
  '1',
  'Teknik tolerans: PDF/Excel çıktılarındaki kuruş yuvarlamaları için 1 TL.',
  '2026-01-01',
);

export const HIERARCHY_MISMATCH_RATIO = defined(
  '0.10',
  'Teknik eşik: üst hesapların %10’undan fazlası tutmuyorsa kodlar tesadüfen benzeşmiş sayılır (şüphede veriye dokunulmaz).',
  '2026-01-01',
);

export interface LeafSelection {
  secilen: readonly ParsedMizanLine[];
  /** How many parent codes were left out. */
  atlananSayisi: number;
  hiyerarsikMi: boolean;
  aciklama: string | null;
}

const SEPARATORS = '-._/ ';
/** Without a separator only a main account (three digits) has sub-accounts: 100 and 10001. */
const MAIN_ACCOUNT_LENGTH = 3;

const isAllDigits = (code: string) => /^\d+$/.test(code);

/** `childCode` must begin with `code`. */
const isParentPrefix = (code: string, childCode: string, childIsDigits: boolean) =>
  code.length < childCode.length &&
  (SEPARATORS.includes(childCode.charAt(code.length)) ||
    (childIsDigits && code.length >= MAIN_ACCOUNT_LENGTH));

export const isParentOf = (parentCode: string, childCode: string): boolean =>
  parentCode !== '' &&
  childCode.startsWith(parentCode) &&
  isParentPrefix(parentCode, childCode, isAllDigits(childCode));

/**
 * Calls back with every pair of a code and one of its parents. In sorted order the codes with which a code
 * begins all stand on the stack, so one pass finds them.
 */
function forEachParent(sortedCodes: readonly string[], visit: (parent: string, child: string) => void): void {
  const prefixes: string[] = [];
  for (const code of sortedCodes) {
    while (prefixes.length && !code.startsWith(prefixes.at(-1) ?? '')) prefixes.pop();
    const isDigits = isAllDigits(code);
    for (const prefix of prefixes) if (isParentPrefix(prefix, code, isDigits)) visit(prefix, code);
    prefixes.push(code);
  }
}

/** Those of the sorted, distinct codes that have a sub-account among the others. */
export function parentCodes(sortedCodes: readonly string[]): Set<string> {
  const parents = new Set<string>();
  forEachParent(sortedCodes, (parent) => parents.add(parent));
  return parents;
}

/** Parents whose own balance is compared with the sum of their leaves. */
function compareParents(
  lines: readonly ParsedMizanLine[],
  sortedCodes: readonly string[],
  parents: ReadonlySet<string>,
) {
  const netByCode = new Map<string, Decimal>();
  for (const line of lines) {
    const code = line.accountCode.trim();
    const known = netByCode.get(code);
    // A parent that is printed twice (as heading and as subtotal) counts once.
    if (!known) netByCode.set(code, debitNetOf(line));
    else if (!parents.has(code)) netByCode.set(code, known.plus(debitNetOf(line)));
  }
  const leafSums = new Map<string, Decimal>();
  forEachParent(sortedCodes, (parent, child) => {
    if (!parents.has(child))
      leafSums.set(parent, (leafSums.get(parent) ?? ZERO).plus(netByCode.get(child) ?? ZERO));
  });
  const mismatching = [...leafSums].filter(([parent, leafSum]) =>
    toMoney(leafSum)
      .minus(toMoney(netByCode.get(parent) ?? ZERO))
      .abs()
      .greaterThan(SUBTOTAL_TOLERANCE.value),
  ).length;
  return { tested: leafSums.size, mismatching };
}

const untouched = (lines: readonly ParsedMizanLine[], aciklama: string | null = null): LeafSelection => ({
  secilen: lines,
  atlananSayisi: 0,
  hiyerarsikMi: false,
  aciklama,
});

const sortedCodesOf = (lines: readonly ParsedMizanLine[]) =>
  [...new Set(lines.map((line) => line.accountCode.trim()))].filter(Boolean).sort();

/** The codes that have a sub-account among the lines. */
export function parentCodesOf(
  lines: readonly ParsedMizanLine[],
  sortedCodes = sortedCodesOf(lines),
): Set<string> {
  const parents = parentCodes(sortedCodes);
  return parents;
}

export const leafNote = (parentCount: number): string =>
  `Detay mizan algılandı: ${parentCount} üst düzey (ana/ara) hesap satırı, alt kırılımlarıyla aynı tutarı tekrar ettiği için toplamlara dahil edilmedi; yalnız en alt düzey hesaplar kullanıldı.`;

/** Leaves out the parent accounts of a detailed trial balance: their amounts stand in their sub-accounts again. */
export function yaprakHesaplariSec(lines: readonly ParsedMizanLine[]): LeafSelection {
  const sortedCodes = sortedCodesOf(lines);
  const parents = parentCodesOf(lines, sortedCodes);
  if (!parents.size) return untouched(lines);

  const { tested, mismatching } = compareParents(lines, sortedCodes, parents);
  if (D(mismatching).greaterThan(D(tested).times(HIERARCHY_MISMATCH_RATIO.value)))
    return untouched(
      lines,
      `Alt hesap düzeni algılandı ancak ${mismatching}/${tested} üst hesabın tutarı alt kırılımlarıyla örtüşmedi; güvenli olması için hiçbir satır elenmedi. Tutarlar tekrar sayılıyor olabilir, mizanı kontrol edin.`,
    );
  return {
    secilen: lines.filter((line) => !parents.has(line.accountCode.trim())),
    atlananSayisi: parents.size,
    hiyerarsikMi: true,
    aciklama: leafNote(parents.size),
  };
}

export function applyLeafSelection(
  mizan: ParsedMizan,
  selection = yaprakHesaplariSec(mizan.lines),
): { mizan: ParsedMizan; selection: LeafSelection } {
  return {
    mizan: selection.hiyerarsikMi ? recomputeTotals(mizan, selection.secilen, true) : mizan,
    selection,
  };
}
