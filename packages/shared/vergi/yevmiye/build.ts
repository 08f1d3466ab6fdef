/*
 * Turns entry definitions into journal proposals whose two sides balance. A definition's choices
 * are expanded into selections, its lines function is asked for specs under each one, and the
 * result becomes a full entry, a note without lines or nothing. Amounts stay decimals in the specs
 * and turn into kuruş only after zero and missing ones have been dealt with, so the balance check
 * compares the very figures that are shown.
 */
import { isoFromUtcMs } from '../../dates/iso-date.ts';
import { toMinor } from '../../money/minor.ts';
import { accountName } from './account-names.ts';
import { type JournalAmount, missingAmountText } from './amounts.ts';
import { choiceList, combinations, type JournalChoiceKey, type JournalSelections } from './choices.ts';
import { type JournalEntryProposal, type JournalProposalLine, verifyJournalProposal } from './proposal.ts';

export interface JournalLineSpec {
  side: 'borc' | 'alacak';
  account: string;
  amount: JournalAmount;
  note?: string;
}

export interface JournalEntryDefinition {
  key: string;
  title: string;
  description: string;
  date: string | null;
  basis: string;
  assumptions?: readonly string[];
  warnings?: readonly string[];
  /**
   * Each key multiplies the variants, because every combination of options is built and checked
   * separately.
   */
  choices?: readonly JournalChoiceKey[];
  /** Records nothing: it says why no entry is needed. */
  info?: boolean;
  lines(selections: JournalSelections): readonly JournalLineSpec[];
}

const lineOn =
  (side: JournalLineSpec['side']) =>
  (account: string, amount: JournalAmount, note?: string): JournalLineSpec => ({
    side,
    account,
    amount,
    note,
  });

export const borc = lineOn('borc');
export const alacak = lineOn('alacak');

/** The two lines of an amount that goes from one account to another. */
export const borcAlacak = (debited: string, credited: string, amount: JournalAmount): JournalLineSpec[] => [
  borc(debited, amount),
  alacak(credited, amount),
];

export const bilgiMaddesi = (
  note: Pick<JournalEntryDefinition, 'key' | 'title' | 'description' | 'basis'>,
): JournalEntryDefinition => ({ ...note, date: null, info: true, lines: () => [] });

/** The last day of a year-month text. */
export function ayinSonGunu(month: string): string | null {
  // Day 0 of a month is the last day of the one before. The text counts months from 1 and the
  // setter from 0, so "2024-02" asks for day 0 of March and gives 2024-02-29. A text that doesn't
  // match leaves year undefined and yields null.
  const [, year, number] = /^(\d{4})-(0[1-9]|1[0-2])$/.exec(month) ?? [];
  return year ? isoFromUtcMs(new Date(0).setUTCFullYear(Number(year), Number(number), 0)) : null;
}

/** One proposal for each way to answer an entry's choices; what doesn't pass the check is left out. */
export const buildJournal = (definitions: readonly JournalEntryDefinition[]): JournalEntryProposal[] =>
  definitions.flatMap((definition) =>
    combinations(definition.choices ?? []).flatMap((selection) => variantOf(definition, selection) ?? []),
  );

function variantOf(
  definition: JournalEntryDefinition,
  selection: JournalSelections,
): JournalEntryProposal | null {
  const { key, title, description, date, basis, assumptions, choices, info } = definition;
  // A zero amount loses its line here. A null value passes, since its absent isZero result is
  // undefined, and is named as missing in the next step.
  const specs = definition.lines(selection).filter(({ amount }) => !amount.value?.isZero());
  // Both lines of a pair share one amount, so the set keeps its text from being warned about
  // twice.
  const lacking = new Set(specs.flatMap(({ amount }) => (amount.value ? [] : missingAmountText(amount))));
  const warnings = [
    ...(definition.warnings ?? []),
    ...Array.from(lacking, (text) => `Tutar eksik — ${text}`),
  ];
  const note: JournalEntryProposal = {
    key,
    title,
    description,
    date,
    lines: [],
    basis,
    ...(assumptions?.length && { assumptions: [...assumptions] }),
    ...(warnings.length > 0 && { warnings }),
    ...(choices?.length && { choices: choiceList(choices, selection) }),
    ...(info && { info }),
  };
  // One missing amount withholds all the lines, as the rest could not balance. The note returns
  // without the check, which would reject it for having fewer than two lines.
  if (info || lacking.size) return note;
  const entry = { ...note, lines: specs.map(toLine) };
  // Null drops the variant from the journal: debits of 725 against credits of 726 vanish silently,
  // as does an entry whose lines were all zero.
  return verifyJournalProposal(entry, { undated: true }).length ? null : entry;
}

function toLine({ side, account, amount, note }: JournalLineSpec): JournalProposalLine {
  const minor = amount.value && Number(toMinor(amount.value));
  return {
    account,
    name: accountName(account),
    debit: side === 'borc' ? minor : null,
    credit: side === 'alacak' ? minor : null,
    ...(note && { note }),
  };
}
