/*
 * Joins the plan and snapshot contracts into one flat tuple.
 */
import { cashPlanContracts } from './plan.ts';
import { snapshotContracts } from './snapshots.ts';

export const nakitplanOperations = [...cashPlanContracts, ...snapshotContracts] as const;
