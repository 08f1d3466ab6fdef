// The items of a trial balance, and each against what the user has recorded.
import { canonicalCode, compareCodes, digitKey } from '#shared/analiz/accounts/account-code.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import type { Steps } from '#shared/data/steps.ts';
import { covers, overlapWarnings } from '#shared/kaynak/capraz/codes.ts';
import {
  CAPRAZ_COMPARISON_LABELS,
  type CaprazComparisonKey,
  CROSS_CHECK_ITEMS,
  type CrossCheckCodes,
  type CrossCheckKey,
} from '#shared/kaynak/capraz/items.ts';
import { sumItems } from '#shared/money/bucket.ts';
import { type Decimal, ZERO } from '#shared/money/decimal.ts';
import { type Figure, missing, partial } from '#shared/money/figure.ts';
import { mergeSources } from '#shared/money/merge-sources.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatInteger } from '#shared/text/display.ts';
import { farkHesapla } from '../karsilastirma/compare.ts';

/**
 * What deriving an item needs beside the lines: the account codes of the items, the date that is
 * put on every account's source, and the trial balance's own source, which leads the sources of
 * each amount.
 */
interface Derivation {
  codes: CrossCheckCodes;
  asOf: string;
  /** The trial balance. */
  source: SourceRef;
}

/**
 * What the user's records say of one item. The note is added to whatever the comparison concludes,
 * whether or not the two sides agree.
 */
export interface RecordedSide {
  figure: Figure;
  note?: string | undefined;
  /** It also holds what stands on other accounts, so that more of it is no difference. */
  holdsMore?: boolean;
}

/** What the books are like that a difference may come from. */
export interface BooksDoubt {
  /** By how much bank accounts are overdrawn, which the records may keep apart: more of that much is no difference. */
  overdrawn?: Decimal;
  /** They began without balances. */
  lacksOpening?: boolean;
}

/** With their codes in canonical form. */
export function crossCheckLeaves(lines: readonly ParsedMizanLine[]): ParsedMizanLine[] {
  // Codes are made canonical before anything is compared, since both the search for parents and
  // the later prefix match work on the text of the code. The lines are copied, so the caller's own
  // keep their spelling.
  const coded = lines.map((line) => ({ ...line, accountCode: canonicalCode(line.accountCode) }));
  // Starts with the empty code, so that a line whose code comes out empty is never taken for an
  // account.
  const parents = new Set(['']);
  // A prefix is a parent when a dot follows it or when it lies within the first group of digits.
  // From 102.01.003 come 1, 10, 102 and 102.01, but not 102.0, so an account 102.1 isn't taken for
  // the parent of 102.10.
  for (const { accountCode: code } of coded)
    for (let end = 1; end < code.length; end++)
      if (code[end] === '.' || !code.slice(0, end).includes('.')) parents.add(code.slice(0, end));
  // Only lines without accounts below them stay. A parent's balance already holds its children's,
  // and adding both would count them twice. Two lines with the same code both stay, for a code is
  // no parent of itself.
  return coded.filter(({ accountCode }) => !parents.has(accountCode));
}

const listed = (codes: readonly string[]) => codes.join(', ');
const sum = (amounts: readonly Decimal[]) => amounts.reduce((total, amount) => total.plus(amount), ZERO);
/**
 * Starts with a space because it is appended to a finished sentence, and is empty when no code is
 * lacking.
 */
const noneOf = (codes: readonly string[]) => (codes.length ? ` ${listed(codes)} hesabı mizanda yok.` : '');

/**
 * An item without accounts gets a figure without a value rather than zero: the books say nothing
 * of it, which is not a balance of nil.
 */
const notFound = (codes: readonly string[], label: string, sources: readonly SourceRef[]) =>
  missing(
    `Mizanda ${listed(codes)} hesabı bulunamadı; ${label} için muhasebe tutarı bilgi bekliyor.`,
    sources,
    codes.map((code) => `${code} hesabı`),
    'para',
  );

/** Beside the total nobody reads thousands of accounts. */
const MOST_ACCOUNTS = 200;

/** The accounts with the largest balances, in their order. */
function largest<Part extends { amount: Decimal }>(parts: readonly Part[]): readonly Part[] {
  // A short list is returned as it is. The ranking below sorts a list of its own and uses plain
  // numbers for size alone; the amounts shown stay decimals.
  if (parts.length <= MOST_ACCOUNTS) return parts;
  const sizes = parts.map((part) => ({ part, size: Math.abs(part.amount.toNumber()) }));
  const kept = new Set(
    sizes
      .sort((a, b) => b.size - a.size)
      .slice(0, MOST_ACCOUNTS)
      .map(({ part }) => part),
  );
  // Filtering the original list, rather than returning the ranked one, keeps the accounts in the
  // order of their codes.
  return parts.filter((part) => kept.has(part));
}

/**
 * Builds one item: finds the leaves under its codes, gives each balance the sign of the item's
 * usual side, then adds them up. Expects leaves from crossCheckLeaves, as a parent among them
 * would be added to its own children.
 */
function deriveItem(
  key: CrossCheckKey,
  leaves: readonly ParsedMizanLine[],
  { codes: all, asOf, source }: Derivation,
) {
  const { label, side, missingNames } = CROSS_CHECK_ITEMS[key];
  const codes = all[key];
  // Keyed by the code as it was given, which is what messages show, while the search uses its
  // canonical form.
  const under = new Map(
    codes.map((code) => {
      const prefix = canonicalCode(code);
      return [code, leaves.filter(({ accountCode }) => covers(prefix, accountCode))];
    }),
  );
  // A code counts as matched when at least one leaf lies under it, even if that leaf's balance is
  // zero.
  const matchedCodes = codes.filter((code) => under.get(code)?.length);
  const unmatchedCodes = codes.filter((code) => !matchedCodes.includes(code));
  const note = `Muhasebe programına göre (${source.label}); mizanda bulunmayan bilgi: ${listed(missingNames)}.${noneOf(unmatchedCodes)}`;
  const amountOf = (value: Decimal, lines: readonly SourceRef[]) =>
    partial(value, [source, ...lines], missingNames, 'para', note);
  // Codes may overlap: with 102 and 102.01 both given, a leaf 102.01.003 is found twice. The set
  // drops the second, which works because both lists hold the very same object, so this must come
  // before the copying in the next step.
  const parts = [...new Set([...under.values()].flat())]
    .map((leaf) => ({ ...leaf, digits: digitKey(leaf.accountCode) }))
    .sort((a, b) =>
      a.digits === b.digits ? compareCodes(a.accountCode, b.accountCode) : a.digits < b.digits ? -1 : 1,
    )
    .map(({ id, accountCode: code, accountName, debitBalance, creditBalance }) => {
      // Positive means the usual side. On a 'borc' item, a debit balance of 100 and a credit
      // balance of 250 give -150, and the account is reported as reversed.
      const amount = side === 'borc' ? debitBalance.minus(creditBalance) : creditBalance.minus(debitBalance);
      const name = accountName || `Hesap ${code}`;
      return {
        code,
        name,
        amount,
        line: src('mizan', id ?? code, `${code} ${name}`, {
          amount,
          date: asOf,
          table: 'trial_balance_lines',
        }),
      };
    });
  // Only the list of accounts is cut to the largest. Of 250 accounts 200 are listed, while the
  // count, the reversed codes and the total still cover all 250.
  return {
    key,
    label,
    side,
    codes,
    matchedCodes,
    unmatchedCodes,
    accountCount: parts.length,
    reversed: parts.flatMap(({ code, amount }) => (amount.lessThan(0) ? code : [])),
    accounts: largest(parts).map(({ code, name, amount, line }) => ({
      code,
      name,
      reverse: amount.lessThan(0),
      balance: amountOf(amount, [line]),
    })),
    total: parts.length
      ? amountOf(
          sum(parts.map(({ amount }) => amount)),
          parts.map(({ line }) => line),
        )
      : notFound(codes, label, [source]),
  };
}
export type CrossCheckItem = ReturnType<typeof deriveItem>;

/**
 * Yields before each item and once more before the warnings, so that whoever runs the steps can
 * pause between them. The leaves are found once, up front, and shared by all items.
 */
export function* deriveCrossCheck(
  lines: readonly ParsedMizanLine[],
  options: Derivation,
): Steps<{ items: Record<CrossCheckKey, CrossCheckItem>; warnings: string[] }> {
  const leaves = crossCheckLeaves(lines);
  function* item(key: CrossCheckKey): Steps<CrossCheckItem> {
    yield;
    return deriveItem(key, leaves, options);
  }
  const items: Record<CrossCheckKey, CrossCheckItem> = {
    bank: yield* item('bank'),
    cash: yield* item('cash'),
    chequesReceived: yield* item('chequesReceived'),
    chequesIssued: yield* item('chequesIssued'),
    loansShort: yield* item('loansShort'),
    loansLong: yield* item('loansLong'),
    receivables: yield* item('receivables'),
    payables: yield* item('payables'),
  };
  yield;
  // Warnings follow the order in which the items were set above. With 230 reversed accounts in an
  // item, 200 get a line each and one last line speaks of the other 30.
  const warnings = Object.values(items).flatMap(({ key, side, reversed }) => {
    const turned = side === 'borc' ? 'alacak' : 'borç';
    const { reverseHint } = CROSS_CHECK_ITEMS[key];
    const more = reversed.length - MOST_ACCOUNTS;
    return [
      ...reversed
        .slice(0, MOST_ACCOUNTS)
        .map((code) => `${code} hesabı ${turned} bakiye veriyor; ${reverseHint}.`),
      ...(more > 0 ? [`${formatInteger(more)} hesap daha ${turned} bakiye veriyor; ${reverseHint}.`] : []),
    ];
  });
  return { items, warnings: [...overlapWarnings(options.codes), ...warnings] };
}

/** By how much accounts stand on the other side than usual. */
export const reversedSum = ({ accounts }: CrossCheckItem): Decimal =>
  sum(accounts.flatMap(({ reverse, balance: { value } }) => (reverse && value ? value.negated() : [])));

export function sumCrossCheckItems(items: readonly CrossCheckItem[], label: string): Figure {
  const sources = mergeSources(items.flatMap(({ total }) => total.sources));
  // A total of zero is known too, since a Decimal is an object and so truthy; only an absent value
  // drops out.
  const known = items.filter(({ total }) => total.value);
  if (!known.length)
    return notFound(
      items.flatMap(({ codes }) => codes),
      label,
      sources,
    );
  const labels = known.map((item) => item.label.toLocaleLowerCase('tr')).join(' ve ');
  // Items without a value add nothing to the sum, yet their sources, missing names and unmatched
  // codes are still told, so that the reader sees what the sum lacks.
  return partial(
    sum(known.flatMap(({ total }) => total.value ?? [])),
    sources,
    [...new Set(items.flatMap(({ total }) => total.missing ?? []))],
    'para',
    `Muhasebe programına göre ${label}: ${labels} toplamı.${noneOf(items.flatMap(({ unmatchedCodes }) => unmatchedCodes))}`,
  );
}

/** The total of recorded figures: one without a value makes it partial, and it has none when none has. */
export function totalOf(figures: readonly Figure[], label: string): Figure {
  // An absent value goes in as zero but marked unknown, so that the sum can go on without passing
  // for complete.
  const total = sumItems(
    figures.map(({ value, sources, status }) => ({
      amount: value ?? ZERO,
      sources,
      estimated: status === 'tahmini',
      unknown: value ? undefined : label,
    })),
  );
  // When no figure has a value, the first is returned itself, which keeps its own note on why; for
  // an empty list it is the empty total.
  return figures.some(({ value }) => value) ? total : (figures[0] ?? total);
}

const NOTES = {
  noAccount: 'Muhasebe programındaki mizanda bu kalemin hesabı bulunamadığı için karşılaştırılmadı.',
  noRecord: 'Bu kalem için karşılaştırılacak kayıt bulunamadı.',
  estimated: 'Taraflardan biri tahmini olduğu için fark hesaplanmadı.',
  difference:
    'Fark = muhasebe programına göre tutar − kayıtlı tutar. Muhasebe tutarı kısmi olduğu için fark da kısmidir.',
  holdsMore: 'Kayıtlı tutar başka hesapların tutarını da içerdiği için fazlası fark sayılmadı.',
  noOpening: 'Mizanda açılış bakiyeleri olmadığı için farkın onlardan mı geldiği bilinmiyor.',
  overdrawn:
    'Muhasebede alacak bakiye veren banka hesapları farkı açıklayabilir: kullanılan kredili mevduat muhasebede banka bakiyesinden düşülmüş, kayıtlarda kredi olarak tutulmuş olabilir.',
  incomplete: 'Kayıtlı tutar eksik olduğu için farkın ondan mı geldiği bilinmiyor.',
  agree: 'Muhasebe programı ile kayıtlar uyumlu; fark yuvarlama sınırında.',
  more: 'Muhasebe programındaki tutar kayıtlardan fazla. Eksik girilmiş kayıt olabilir; kayıtlarınızı veya programdaki fişleri kontrol edin.',
  less: 'Kayıtlardaki tutar muhasebe programından fazla. Programda işlenmemiş fiş veya kapatılmamış kayıt olabilir; kayıtlarınızı veya programdaki fişleri kontrol edin.',
};

/**
 * Decides whether accounting and records agree, differ or can't be compared. The order of the
 * checks matters: each doubt that could explain a difference is tried before it is called one, and
 * the first that applies gives the note.
 */
export function compareCrossCheck(
  key: CaprazComparisonKey,
  accounting: Figure,
  { figure: recorded, note: ownNote, holdsMore }: RecordedSide,
  { overdrawn = ZERO, lacksOpening = false }: BooksDoubt = {},
) {
  const label = CAPRAZ_COMPARISON_LABELS[key];
  const { fark, durum } = farkHesapla(accounting, recorded, label);
  const comparison = (
    status: 'uyumlu' | 'farkli' | 'karsilastirilamadi',
    note: string,
    diffNote = NOTES.difference,
  ) => ({
    key,
    label,
    accounting,
    recorded,
    status,
    diff: { ...fark, note: diffNote },
    note: ownNote ? `${note} ${ownNote}` : note,
  });
  if (durum === 'uyumlu') return comparison('uyumlu', NOTES.agree);
  if (durum === 'fark' && lacksOpening) return comparison('karsilastirilamadi', NOTES.noOpening);
  if (durum === 'fark' && recorded.status === 'kismi')
    return comparison('karsilastirilamadi', NOTES.incomplete);
  // The difference is accounting minus records, so a negative one means the records hold more.
  // Only that direction is excused here; records that hold less still differ.
  if (durum === 'fark' && holdsMore && fark.value?.isNegative())
    return comparison('karsilastirilamadi', NOTES.holdsMore);
  // With 800 in the books and 1000 recorded the difference is -200. Overdrafts of 250 cover it and
  // leave the matter open; 150 would leave -50 and the difference stands.
  if (durum === 'fark' && fark.value?.isNegative() && !fark.value.plus(overdrawn).isNegative())
    return comparison('karsilastirilamadi', NOTES.overdrawn);
  if (durum === 'fark') return comparison('farkli', fark.value?.isPositive() ? NOTES.more : NOTES.less);
  // Reached when no difference could be computed. A missing accounting amount is named first,
  // whatever the records hold; the reason then also replaces the usual note on the difference.
  const ofRecords = recorded.value ? NOTES.estimated : (recorded.note ?? NOTES.noRecord);
  const reason = accounting.value ? ofRecords : NOTES.noAccount;
  return comparison('karsilastirilamadi', reason, reason);
}
