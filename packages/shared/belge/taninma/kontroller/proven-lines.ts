/*
 * Reduces a parsed trial balance to lines that count once and gathers the questions that stay open
 * for the user. The leaf selection goes first, and the search for repeated lines works on what it
 * left. The file's printed total is asked before the counting rules, and the user's answer only if
 * neither settles the matter. What remains is then compared with the printed total, and totals are
 * recomputed only if lines were dropped.
 */
import type { ParsedMizan, ParsedMizanLine } from '../../../analiz/tablolar/lines/parsed-mizan.ts';
import { formatInteger } from '../../../text/display.ts';
import { applyLeafSelection, type LeafSelection, leafNote } from '../mizan/leaf-selection.ts';
import type { MizanReading } from '../mizan/reading.ts';
import { findRepeatedLines, type RepeatedLines } from '../mizan/repeated-lines.ts';
import { recomputeTotals } from '../mizan/totals.ts';
import { hasOwnTotal, ownTotalMismatch, ownTotalQuestion } from './own-total.ts';
import { answerTo, type ReadingAnswers, type ReadingQuestion } from './question.ts';

export interface ProvenLines {
  mizan: ParsedMizan;
  selection: LeafSelection;
  questions: ReadingQuestion[];
}

/** Fewer main accounts with several lines may hold equal amounts by chance. */
const FEWEST_TESTED = 3;
const NEARLY_ALL = 0.9;

/** Equal amounts in one account of many are chance. */
const isFew = ({ tested, repeated }: RepeatedLines) => repeated * 2 < tested;

/**
 * Without a printed total, 2 repeated of 5 tested accounts are few (4 < 5), 3 or 4 lead to the
 * question, and 5 settle it (5 >= 4.5).
 */
const isNearlyAll = ({ tested, repeated }: RepeatedLines) =>
  tested >= FEWEST_TESTED && repeated >= tested * NEARLY_ALL;

/**
 * The count of parents is part of each value, so an answer given for 4 parents matches no option
 * once there are 5, and the question comes up again.
 */
const repetitionQuestion = ({ parents, repeated }: RepeatedLines): ReadingQuestion => ({
  key: 'tekrar',
  text: `${formatInteger(repeated)} ana hesabın satırları birbirini tekrar ediyor olabilir: ${formatInteger(parents.size)} satırın tutarı, aynı hesabın öbür satırlarının toplamına eşit. Bu satırlar üst hesap mı?`,
  options: [
    { value: `ust ${parents.size}`, label: 'Evet, üst hesaplar; tutarları bir kez sayılsın' },
    { value: `ayri ${parents.size}`, label: 'Hayır, her satır ayrı bir hesap' },
  ],
});

/**
 * Leaves out lines that repeat others, and compares what is left with the file's own total. Lines that were summed from a
 * journal repeat none.
 */
export function provenLines(
  raw: ParsedMizan | MizanReading,
  answers: ReadingAnswers,
  { isFromJournal = false, ocr = false }: { isFromJournal?: boolean; ocr?: boolean } = {},
): ProvenLines {
  const { mizan, selection } = applyLeafSelection(raw);
  if (isFromJournal && 'questions' in raw) return { mizan, selection, questions: raw.questions };
  if (!('ownTotals' in raw)) return { mizan, selection, questions: [] };
  // Reads `found`, which is assigned further down, so it must not be called before that.
  const withoutParents = () => mizan.lines.filter((line) => !found.parents.has(line));
  const agrees = (lines: readonly ParsedMizanLine[]) => ownTotalMismatch(raw, lines) === null;
  const proves = hasOwnTotal(raw);
  const found = findRepeatedLines(mizan.lines, proves);
  // A copy, since questions are pushed below and the reading's own list must stay as it is.
  const questions = [...raw.questions];

  // Adds to the questions as a side effect, so it runs once. Lines that already agree with the
  // printed total keep their equal amounts.
  const repeats = (): boolean => {
    if (!found.repeated || (proves && agrees(mizan.lines))) return false;
    if ((proves && agrees(withoutParents())) || isNearlyAll(found)) return true;
    if (proves || isFew(found)) return false;
    const question = repetitionQuestion(found);
    const answer = answerTo(question, answers);
    if (!answer) questions.push(question);
    // Until the user answers, no line is dropped.
    return answer?.startsWith('ust') ?? false;
  };
  const isRepeated = repeats();
  const lines = isRepeated ? withoutParents() : mizan.lines;
  // A column summed as it stands holds the parents, too.
  const mismatch = !selection.hiyerarsikMi || !agrees(raw.lines) ? ownTotalMismatch(raw, lines) : null;
  // Rows that couldn't be read are missing from the sum, and are named already.
  const isExplained =
    mismatch && raw.parseErrors.length > 0 && mismatch.read.abs().lessThan(mismatch.printed.abs());
  // Unread rows explain only a sum that is too small: 900 read against 1.000 printed raises no
  // question, 1.100 does.
  if (mismatch && !isExplained) {
    const question = ownTotalQuestion(mismatch, ocr);
    if (!answerTo(question, answers)) questions.push(question);
  }
  if (!isRepeated) return { mizan, selection, questions };
  const atlananSayisi = selection.atlananSayisi + found.parents.size;
  return {
    mizan: recomputeTotals(mizan, lines, true),
    selection: { secilen: lines, atlananSayisi, hiyerarsikMi: true, aciklama: leafNote(atlananSayisi) },
    questions,
  };
}
