/*
 * Adds the condition that single field schemas cannot express: a cost treated as shared must come
 * with a full distribution key and a reason. Both the expense and the pool cost inputs run it
 * after parsing.
 */
import type { z } from 'zod';
import { issueAt } from '../../rules/issue-at.ts';

/**
 * The last message below repeats this number in words and must change with it.
 */
const SHORTEST_RATIONALE = 10;

interface SharedExpense {
  treatment: string;
  keyKind?: string | null | undefined;
  keyNumerator?: string | null | undefined;
  keyDenominator?: string | null | undefined;
  keyRationale?: string | null | undefined;
}

/** An expense shared between the exempt activity and others needs a distribution key that can be defended. */
export function requireKeyForShared(expense: SharedExpense, issues: z.RefinementCtx): void {
  // Other treatments pass unchecked, even with key fields filled in.
  if (expense.treatment !== 'ortak') return;
  // No check returns early, so a form shows all missing parts at once.
  if (!expense.keyKind) issueAt(issues, ['keyKind'], 'Ortak gider için dağıtım anahtarı türü seçilmelidir.');
  // Compares with null instead of testing truthiness, so only null and undefined count as missing
  // here.
  if ((expense.keyNumerator ?? null) === null)
    issueAt(
      issues,
      ['keyNumerator'],
      'Dağıtım anahtarının payı (istisnalı faaliyete isabet eden büyüklük) girilmelidir.',
    );
  if ((expense.keyDenominator ?? null) === null)
    issueAt(issues, ['keyDenominator'], 'Dağıtım anahtarının paydası (toplam büyüklük) girilmelidir.');
  // Spaces at the ends do not count: nine letters and a trailing space are refused.
  if ((expense.keyRationale ?? '').trim().length < SHORTEST_RATIONALE)
    issueAt(
      issues,
      ['keyRationale'],
      'Dağıtım anahtarının gerekçesi zorunludur (en az 10 karakter): paylaştırmanın neden bu ölçüyle yapıldığını yazın.',
    );
}
