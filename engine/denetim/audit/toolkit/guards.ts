// What an evaluator needs, or the outcome that asks for it.

import type { AuditScenario } from '#shared/denetim/audit/catalogue/scenario.ts';
import type { AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import { type Books, leavesOutSettled, type OpenBooks, under } from './books.ts';
import type { ScenarioOutcome } from './outcomes.ts';
import { type AuditEvalContext, type Evaluator, isOutcome, need, notComputable } from './outcomes.ts';

export const ZERO_SALES = 'Net satışlar sıfır olduğu için oran hesaplanamadı.';
export const ZERO_ASSETS = 'Aktif toplamı sıfır olduğu için oran hesaplanamadı.';
export const CLOSED_FOR_SALES =
  'Önceki dönemin gelir tablosu hesapları kapalı olduğu için satış değişimi hesaplanamadı.';

export const requireCurrent = ({ cur }: AuditEvalContext): Books | ScenarioOutcome => cur ?? need('mizan');

export function requireIncome({ cur }: AuditEvalContext): OpenBooks | ScenarioOutcome {
  if (!cur) return need('mizan');
  return cur.income ? { ...cur, income: cur.income } : need('gelir_tablosu');
}

/** Two income statements that can be compared: half a year has half the sales. */
export const requireTwoPeriods =
  (closedNote: string) =>
  (ctx: AuditEvalContext): { now: OpenBooks; before: OpenBooks } | ScenarioOutcome => {
    const now = requireIncome(ctx);
    if (isOutcome(now)) return now;
    const {
      prev,
      input: { previous, period },
    } = ctx;
    if (!prev || !previous) return need('onceki_mizan');
    if (!prev.income) return notComputable(closedNote, 'onceki_mizan');
    if (previous.months !== period.interimMonths)
      return notComputable(
        `Dönemlerin uzunluğu farklı (${period.interimMonths} ay ve ${previous.months} ay) olduğu için değişim hesaplanamadı.`,
        'onceki_mizan',
      );
    return { now, before: { ...prev, income: prev.income } };
  };

/** An evaluator that runs once its first guard has passed. */
export const given =
  <Found extends object>(
    guard: (ctx: AuditEvalContext) => Found | ScenarioOutcome,
    evaluate: (found: Found, ctx: AuditEvalContext, row: AuditScenario) => ScenarioOutcome,
  ): Evaluator =>
  (ctx, row) => {
    const found = guard(ctx);
    return isOutcome(found) ? found : evaluate(found, ctx, row);
  };

export const requireReturn = ({ input }: AuditEvalContext) => input.beyanname ?? need('kv_beyanname');

/** Many print their trial balance without the accounts, or sub-accounts, that have no balance. */
export const leftOutOfPrint = (account: string, ...others: readonly AuditInputKind[]): ScenarioOutcome =>
  notComputable(
    `Mizanda bakiyesi olmayan hesap yok; bunlar olmadan alındıysa ${account} hesabının hareketleri eksiktir. Bütün hesapları gösteren mizanı yükleyin.`,
    ...others,
  );

/** Why what an account moved is unknown. */
export const lacksMovement = (
  books: Books,
  account: string,
  ...others: readonly AuditInputKind[]
): ScenarioOutcome =>
  books.totals && !under(books, account).length && leavesOutSettled(books)
    ? leftOutOfPrint(account, ...others)
    : need('hareket_toplamlari', ...others);
