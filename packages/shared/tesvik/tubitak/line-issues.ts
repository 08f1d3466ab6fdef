// What is wrong with the expenses of a claim before and after the institution has seen them.
import { addMonths, monthOf } from '../../dates/months.ts';
import { holdsIn, holdsOn, type Span } from '../../dates/span.ts';
import { D } from '../../money/decimal.ts';
import { decimalToMinor, minorToDecimal } from '../../money/minor.ts';
import { formatDate } from '../../text/dates.ts';
import { formatMoneyMinor } from '../../text/display.ts';
import { valueKey } from '../../text/folding.ts';
import { type ExpenseUse, usedMinor } from '../destek/expense-uses.ts';
import { EVIDENCE_LABELS, type Evidence, type EvidenceKind, hasEvidence } from '../dosya/claim-amounts.ts';
import { copiesNote, type InvoiceCopy } from '../invoice-copies.ts';
import { askedMinor, type ClaimedExpense, isForeign } from './amounts.ts';

export const TKD_ISSUE_SEVERITIES = ['engel', 'uyari', 'bilgi'] as const;
export type TkdIssueSeverity = (typeof TKD_ISSUE_SEVERITIES)[number];

/**
 * Currency is optional in ClaimedExpense but must be given here, if only as null.
 */
export interface ClaimLineFacts extends ClaimedExpense, Evidence {
  id: string;
  expensePeriod: string | null;
  currency: string | null;
  fxAmountMinor: number | null;
  fxRateText: string | null;
  rejectReason: string | null;
}

/**
 * The code names a subject rather than a single check: kur, donem, odenmedi and fatura_tekrari
 * each stand for more than one message.
 */
export interface TkdLineIssue {
  lineId: string;
  severity: TkdIssueSeverity;
  code: string;
  message: string;
}

interface ClaimPeriod {
  startOn: string | null;
  endOn: string | null;
}

interface ClaimedRecord {
  status: 'aktif' | 'arsiv';
  kind: string;
  expenseDate: string;
  amountMinor: number | null;
}

export interface ClaimSurroundings {
  /** The project's expense records. */
  expenses: ReadonlyMap<string, ClaimedRecord>;
  /** Who takes how much of an expense, the file's own claims among them. */
  usesOf: (expenseId: string) => readonly ExpenseUse[];
  /** Under which the uses know the file. */
  usedBy: string;
  /** Where else an expense's invoice stands. */
  copiesOf: (expenseId: string) => readonly InvoiceCopy[];
  /** All expenses that the file's claims ask for. */
  claimed: readonly ClaimLineFacts[];
  /**
   * Null skips the check of dates and months altogether.
   */
  period: ClaimPeriod | null;
}

/** By words of the class: wages are proved otherwise than purchases, and goods otherwise than services. */
const EVIDENCE_BY_CLASS: readonly (readonly [RegExp, readonly EvidenceKind[]])[] = [
  [/personel/, ['bordro', 'zaman', 'banka']],
  [/malzeme|alet|techizat|makine|yazilim|yayin/, ['fatura', 'satin_alma', 'banka']],
];
/**
 * For classes that none of the patterns above match.
 */
const USUAL_EVIDENCE: readonly EvidenceKind[] = ['fatura', 'banka'];

/**
 * The first row that matches wins, so a class that names both personnel and materials needs the
 * proofs for wages. The words are tested against the valueKey form of the class, so new patterns
 * must be written in that form.
 */
const neededEvidence = (expenseClass: string) =>
  EVIDENCE_BY_CLASS.find(([words]) => words.test(valueKey(expenseClass)))?.[1] ?? USUAL_EVIDENCE;

/**
 * False means nothing to report, which lets a check be written as a condition followed by && and
 * its finding.
 */
type Finding = Omit<TkdLineIssue, 'lineId'> | false;

const finding = (severity: TkdIssueSeverity, code: string, message: string): Finding => ({
  severity,
  code,
  message,
});

/**
 * An amount that isn't known is never above another, nor is anything above an unknown one. Equal
 * amounts pass.
 */
const isAbove = (amount: number | null, most: number | null): boolean =>
  amount !== null && most !== null && amount > most;

/** The lira amount follows from the foreign one, to the kuruş that rounding may take. */
function currencyFinding(line: ClaimLineFacts): Finding {
  if (!isForeign(line)) return false;
  const { currency, amountMinor, fxAmountMinor, fxRateText } = line;
  // Only a missing foreign amount is reported here; zero is an amount and goes on to the
  // comparison.
  if (fxAmountMinor === null || !fxRateText)
    return finding('uyari', 'kur', `${currency} gideri için döviz tutarını ve kuru yazın.`);
  // Multiplied as decimals, not as floating-point numbers. 100.00 at a rate of 35.5 makes
  // 3,550.00, or 355000 in minor units; a line with 355001 passes and one with 355002 is reported.
  const inLira = decimalToMinor(minorToDecimal(fxAmountMinor).times(D(fxRateText)));
  return (
    amountMinor !== null &&
    Math.abs(amountMinor - inLira) > 1 &&
    finding(
      'uyari',
      'kur',
      `Döviz tutarı × kur ${formatMoneyMinor(inLira)} eder; satırda ${formatMoneyMinor(amountMinor)} yazıyor.`,
    )
  );
}

/** An expense's day decides. Wages are often booked in the month after their work: for them that of the line does. */
function periodFinding(
  { expenseId, expensePeriod }: ClaimLineFacts,
  { expenses, period }: ClaimSurroundings,
): Finding {
  if (!period) return false;
  const span: Span = { from: period.startOn, to: period.endOn };
  const expense = expenseId === null ? undefined : expenses.get(expenseId);
  // Takes the record's own month or the one before it. Wages dated 2025-04-05 may belong to
  // 2025-04 or 2025-03; with 2025-02 on the line, the day of the record is checked as for other
  // expenses.
  const isWages =
    expense?.kind === 'personel' &&
    expensePeriod !== null &&
    [0, -1].some((months) => expensePeriod === addMonths(monthOf(expense.expenseDate), months));
  if (expense && !isWages && !holdsOn(span, expense.expenseDate))
    return finding(
      'uyari',
      'donem',
      `Giderin tarihi (${formatDate(expense.expenseDate)}) talebin rapor döneminin dışında.`,
    );
  // Reached by wages, by lines without a known record and by expenses whose day fits. A line gets
  // one finding about the period at most.
  return (
    expensePeriod !== null &&
    !holdsIn(span, expensePeriod) &&
    finding('uyari', 'donem', 'Giderin ayı talebin rapor döneminin dışında.')
  );
}

/**
 * Returns the first finding that applies. The comparisons need both amounts, so the missing ones
 * are dealt with first.
 */
function paymentFinding(line: ClaimLineFacts): Finding {
  const { amountMinor, paidMinor } = line;
  if (amountMinor === null) return finding('engel', 'tutar', 'Gider tutarı girilmemiş.');
  if (paidMinor === null) return finding('uyari', 'odenmedi', 'Ödenen tutar girilmemiş.');
  // Has to come before the general comparisons, which would call a changed rate an overpayment or
  // a debt. With 355000 owed, 360000 paid is a mere notice and 350000 a warning. A foreign line
  // with nothing paid falls through to the finding for unpaid expenses.
  if (isForeign(line) && paidMinor > 0 && paidMinor !== amountMinor) {
    const [isMore, difference] = [paidMinor > amountMinor, Math.abs(paidMinor - amountMinor)];
    return finding(
      isMore ? 'bilgi' : 'uyari',
      'kur_farki',
      `Ödenen tutar gider tutarından ${formatMoneyMinor(difference)} ${isMore ? 'fazla' : 'az'}. Fark ödeme günündeki kurdan geliyorsa satır doğrudur.`,
    );
  }
  if (paidMinor > amountMinor) return finding('uyari', 'fazla_odeme', 'Ödenen tutar gider tutarından fazla.');
  return (
    paidMinor < amountMinor &&
    finding('uyari', 'odenmedi', `Giderin ${formatMoneyMinor(amountMinor - paidMinor)} kısmı ödenmemiş.`)
  );
}

/**
 * These checks don't exclude one another, so a line may get several of them at once.
 */
function reviewFindings(line: ClaimLineFacts): Finding[] {
  const { amountMinor, reviewOutcome, reviewedOkMinor, rejectedMinor, rejectReason, auditOkMinor } = line;
  // What isn't written down counts as nothing. Of 100000, 80000 accepted and 30000 refused make
  // 110000, which can't be and blocks the line.
  const judged = (reviewedOkMinor ?? 0) + (rejectedMinor ?? 0);
  return [
    isAbove(judged, amountMinor) &&
      finding('engel', 'inceleme', 'Kabul edilen ve reddedilen tutarların toplamı gider tutarını aşıyor.'),
    reviewOutcome === 'ret' &&
      Boolean(reviewedOkMinor) &&
      finding('uyari', 'ret', 'Satır reddedilmiş ama kabul edilen tutar yazılı.'),
    Boolean(rejectedMinor) &&
      !rejectReason &&
      finding('bilgi', 'ret_gerekcesi', 'Reddedilen tutarın gerekçesi yazılmamış.'),
    isAbove(auditOkMinor, reviewedOkMinor) &&
      finding('uyari', 'denetim', 'Denetimde kabul edilen tutar incelemede kabul edilenden fazla.'),
  ];
}

/**
 * Stops at the first problem: no record, an archived record, too much asked by this file alone,
 * and last too much together with other supports.
 */
function expenseFinding(line: ClaimLineFacts, around: ClaimSurroundings): Finding {
  const { expenseId } = line;
  if (expenseId === null)
    return finding(
      'bilgi',
      'gider_bagi',
      'Projenin gider kaydına bağlı değil; iki kez istenip istenmediği denetlenemiyor.',
    );
  const expense = around.expenses.get(expenseId);
  // A line that asks for nothing any more, such as a refused one, may stay tied to an archived
  // record.
  if (expense?.status === 'arsiv' && askedMinor(line) > 0)
    return finding(
      'engel',
      'gider_arsivde',
      'Bağlı gider kaydı arşivde; gideri yeniden etkinleştirin ya da satırı arşive alın.',
    );
  // Null if the record is unknown or has no amount; both comparisons below then find nothing.
  const recorded = expense?.amountMinor ?? null;
  const uses = around.usesOf(expenseId).filter((use) => usedMinor(use) > 0);
  // The sum over the file's claims, not this line's share, so each line of an expense that is
  // asked for too often gets the finding.
  const claimed = uses.find(({ by }) => by === around.usedBy)?.claimedMinor ?? 0;
  if (isAbove(claimed, recorded))
    return finding(
      'engel',
      'gider_asimi',
      `Bu gider taleplerde toplam ${formatMoneyMinor(claimed)} olarak istenmiş; gider kaydı ${formatMoneyMinor(recorded)}.`,
    );
  const others = uses.filter(({ by }) => by !== around.usedBy);
  const taken = others.reduce((sum, use) => sum + usedMinor(use), 0);
  // Both sides must take something, or there is no conflict between them. With 100000 on record
  // and 60000 claimed here, 40000 taken elsewhere just fits, while 50000 makes 110000 and blocks
  // the line.
  return (
    claimed > 0 &&
    taken > 0 &&
    isAbove(claimed + taken, recorded) &&
    finding(
      'engel',
      'baska_destek',
      `Bu giderin ${formatMoneyMinor(taken)} kısmını ${others.map(({ label }) => `"${label}"`).join(', ')} karşılıyor; bu taleple birlikte gider kaydı (${formatMoneyMinor(recorded)}) aşılıyor. Aynı gider iki destekten istenemez.`,
    )
  );
}

/** Lines that name no record of the project are known by their invoice alone. */
function repeatedFinding(line: ClaimLineFacts, { claimed }: ClaimSurroundings): Finding {
  const { id, expenseId, invoiceNo } = line;
  const invoice = valueKey(invoiceNo ?? '');
  // Two lines that both name a record are left out, as expenseFinding adds those up by expense.
  // Refused lines don't count, so an invoice may be claimed again after a refusal. The seller
  // isn't compared, hence only a warning.
  const isRepeated =
    invoice !== '' &&
    askedMinor(line) > 0 &&
    claimed.some(
      (other) =>
        other.id !== id &&
        (expenseId === null || other.expenseId === null) &&
        valueKey(other.invoiceNo ?? '') === invoice &&
        askedMinor(other) > 0,
    );
  return (
    isRepeated &&
    finding(
      'uyari',
      'fatura_tekrari',
      `${invoiceNo} numaralı fatura dosyanın başka bir talep satırında da isteniyor. Bölünmüş ya da başka bir satıcının faturası değilse satırlardan birini arşive alın; aynı gider iki kez istenemez.`,
    )
  );
}

/**
 * Needs the link to a record, because copies are looked up by expense. It shares its code with
 * repeatedFinding, and a line can get both.
 */
function copyFinding({ expenseId, invoiceNo }: ClaimLineFacts, around: ClaimSurroundings): Finding {
  const copies = expenseId ? around.copiesOf(expenseId) : [];
  return copies.length > 0 && finding('uyari', 'fatura_tekrari', copiesNote(invoiceNo ?? 'Gider', copies));
}

/**
 * Runs the checks independently of each other, so one finding doesn't hide those of another check.
 * The result follows the order of this list, not the severity.
 */
export function claimLineIssues(line: ClaimLineFacts, around: ClaimSurroundings): TkdLineIssue[] {
  const { expenseClass } = line;
  const lacking = neededEvidence(expenseClass).filter((kind) => !hasEvidence(line, kind));
  const findings = [
    expenseFinding(line, around),
    copyFinding(line, around),
    repeatedFinding(line, around),
    paymentFinding(line),
    lacking.length > 0 &&
      finding('uyari', 'kanit', `Kanıt eksik: ${lacking.map((kind) => EVIDENCE_LABELS[kind]).join(', ')}.`),
    currencyFinding(line),
    periodFinding(line, around),
    ...reviewFindings(line),
  ];
  // Drops the checks that found nothing and adds the line's id, which the findings themselves
  // don't carry.
  return findings.flatMap((found) => (found ? { lineId: line.id, ...found } : []));
}
