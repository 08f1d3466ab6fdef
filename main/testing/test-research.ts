/*
 * Stores a support project for tests and hands back functions that add to it. Each write goes
 * through the same history-keeping save with one system context at the fixed test time, so rows
 * are written straight to the database without a signed-in user. Expenses and revenues hang on the
 * project's id, and a grant in turn needs the id of an expense that was saved before.
 */
import type { Db } from '../db/connection.ts';
import { type NewRecord, saveWithHistory, systemContext } from '../db/history/save.ts';
import {
  destekAllocations,
  destekExpenses,
  destekProjects,
  destekRevenues,
  destekSupports,
} from '../db/schema/index.ts';
import { TEST_TIME } from './test-core.ts';

type ExpenseValues = Partial<NewRecord<typeof destekExpenses>>;
type RevenueValues = Partial<NewRecord<typeof destekRevenues>>;

/** A company with one support project, to which expenses, revenues and grants can be added. */
export function researchProject(db: Db, companyId: string, code = 'P-1', title = 'Yeni motor') {
  const repo = systemContext(db, TEST_TIME);
  const project = saveWithHistory(destekProjects, { companyId, code, title }, repo);
  // Spreading `values` last lets a test replace every default, even the amount or the project.
  const expense = (amountMinor: number | null, values: ExpenseValues = {}) =>
    saveWithHistory(
      destekExpenses,
      {
        companyId,
        projectId: project.id,
        kind: 'malzeme',
        expenseDate: '2025-03-10',
        description: 'Sarf',
        amountMinor,
        ...values,
      },
      repo,
    );
  const revenue = (amountMinor: number | null, values: RevenueValues = {}) =>
    saveWithHistory(
      destekRevenues,
      {
        companyId,
        projectId: project.id,
        kind: 'urun_satisi',
        revenueDate: '2025-03-11',
        description: 'Lisans satışı',
        amountMinor,
        ...values,
      },
      repo,
    );
  /** A share that an approved grant takes of an expense. */
  const grant = (
    sourceId: string,
    amountMinor: number,
    values: Partial<NewRecord<typeof destekSupports>> = {},
  ) => {
    // `values` changes the support alone, for example its decision; the allocation below takes
    // none of them.
    const { id: supportId } = saveWithHistory(
      destekSupports,
      { companyId, title: 'Hibe', benefitKind: 'hibe', decision: 'onaylandi', ...values },
      repo,
    );
    // The share is a fixed amount, so the resolved amount equals the asked one: 500 gives 500 in
    // both columns.
    return saveWithHistory(
      destekAllocations,
      {
        companyId,
        supportId,
        sourceKind: 'gider',
        sourceId,
        mode: 'tutar',
        amountMinor,
        resolvedMinor: amountMinor,
      },
      repo,
    );
  };
  return { project, expense, revenue, grant };
}
