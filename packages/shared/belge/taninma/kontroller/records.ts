/*
 * Turns checks into records that carry their detail as JSON text, or null where a check has none.
 */
import { wireJson } from '../../../wire/worker-wire.ts';
import type { DataQualityCheck } from './check.ts';

export interface CheckRecord extends Omit<DataQualityCheck, 'detail'> {
  detailJson: string | null;
}

export const checkRecords = (checks: readonly DataQualityCheck[]): CheckRecord[] =>
  checks.map(({ detail, ...check }) => ({
    ...check,
    detailJson: detail === undefined ? null : wireJson(detail),
  }));
