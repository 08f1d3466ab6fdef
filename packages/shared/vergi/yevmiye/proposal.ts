import { z } from 'zod';
import { isValidIsoDate } from '../../dates/iso-date.ts';
import { sumMinor } from '../../money/minor.ts';

const journalLineSchema = z.object({
  account: z.string(),
  name: z.string(),
  /** Kuruş; a line has one of the two. */
  debit: z.number().nullable(),
  credit: z.number().nullable(),
  note: z.string().optional(),
});
export type JournalProposalLine = z.output<typeof journalLineSchema>;

const journalChoiceSchema = z.object({
  key: z.string(),
  label: z.string(),
  options: z.array(z.object({ value: z.string(), label: z.string() })),
  /** The option with which this variant was built. */
  value: z.string(),
});
export type JournalEntryChoice = z.output<typeof journalChoiceSchema>;

/** A suggested entry. One without lines is a note, or says in its warnings which amount is missing. */
export const journalEntryProposalSchema = z.object({
  /** The variants of one entry share it. */
  key: z.string(),
  title: z.string(),
  description: z.string(),
  /** None when the day is that of a payment or a declaration. */
  date: z.string().nullable(),
  lines: z.array(journalLineSchema),
  basis: z.string(),
  assumptions: z.array(z.string()).optional(),
  warnings: z.array(z.string()).optional(),
  choices: z.array(journalChoiceSchema).optional(),
  info: z.boolean().optional(),
});
export type JournalEntryProposal = z.output<typeof journalEntryProposalSchema>;

export interface JournalIssue {
  /** From 0; none for a finding about the whole entry. */
  line: number | null;
  message: string;
}

/** A main account with the sub-accounts that trial balances carry: 770, 120.01, 102-01-USD, 10201. */
const ACCOUNT_CODE = /^[1-9]\d{2,}([.\-_/ ][\p{L}\d]+)*$/u;
export const isAccountCode = (code: string): boolean => ACCOUNT_CODE.test(code);

export function entryTotals({ lines }: Pick<JournalEntryProposal, 'lines'>) {
  const debit = sumMinor(lines.map((line) => line.debit));
  const credit = sumMinor(lines.map((line) => line.credit));
  return { debit: Number(debit), credit: Number(credit), balanced: debit === credit };
}

export function lineIssues(
  { account, name, debit, credit }: JournalProposalLine,
  line: number,
): JournalIssue[] {
  const n = line + 1;
  const amount = debit ?? credit ?? 0;
  const oneSide = (debit === null) !== (credit === null);
  return issuesOf(line, [
    !isAccountCode(account) &&
      `${n}. satırın hesap kodu geçersiz: "${account}". Tekdüzen hesap planı kodu (örneğin 770 ya da 120.01) yazın.`,
    !name.trim() && `${n}. satırın hesap adı boş.`,
    !oneSide && `${n}. satırda borç ve alacaktan yalnız biri dolu olmalıdır.`,
    oneSide &&
      !(Number.isSafeInteger(amount) && amount > 0) &&
      `${n}. satırın tutarı pozitif kuruş tam sayısı olmalıdır; sıfır ya da eksi tutarlı satır yazılmaz.`,
  ]);
}

const issuesOf = (line: number | null, found: readonly (string | false)[]): JournalIssue[] =>
  found.filter((message) => message !== false).map((message) => ({ line, message }));

/** An entry without issues may be shown. `undated` waives an absent date, and nothing else. */
export function verifyJournalProposal(entry: JournalEntryProposal, { undated = false } = {}): JournalIssue[] {
  const { lines, date, description, basis } = entry;
  const issues = [
    ...issuesOf(null, [
      lines.length < 2 && 'Bir muhasebe kaydı en az iki satırdan (bir borç, bir alacak) oluşur.',
      (date === null ? !undated : !isValidIsoDate(date)) &&
        'Kayıt tarihi geçerli bir tarih olmalıdır; tarih belirsizse öneri üretilmez.',
      !description.trim() && 'Kayıt açıklaması boş olamaz.',
      !basis.trim() && 'Kaydın dayanağı (madde, belge ya da hesap adımı) yazılmalıdır.',
    ]),
    ...lines.flatMap(lineIssues),
  ];
  if (issues.length) return issues;
  const { debit, credit, balanced } = entryTotals(entry);
  return issuesOf(null, [
    !balanced &&
      `Kayıt dengede değil: borç toplamı ${debit} kuruş, alacak toplamı ${credit} kuruş. Fark giderilmeden öneri gösterilmez.`,
  ]);
}
