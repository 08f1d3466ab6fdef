import type { Decimal } from '../../../money/decimal.ts';
import { parseWireJson } from '../../../wire/worker-wire.ts';

export type CheckSeverity = 'ERROR' | 'WARNING' | 'INFO';

/** The result of one test of the data that a user brought in. */
export interface DataQualityCheck {
  checkCode: string;
  severity: CheckSeverity;
  passed: boolean;
  /** Sentences for the user; a failed check says where to look. */
  message: string;
  /** Amounts are texts with two decimals. */
  detail?: unknown;
}

/** A check as it was stored. */
interface StoredCheck extends Omit<DataQualityCheck, 'detail'> {
  detailJson: string | null;
}

/** A check as the window shows it. */
export interface CheckDto {
  code: string;
  severity: CheckSeverity;
  passed: boolean;
  message: string;
  detail: unknown;
}

export const checkDto = (check: DataQualityCheck | StoredCheck): CheckDto => ({
  code: check.checkCode,
  severity: check.severity,
  passed: check.passed,
  message: check.message,
  detail: 'detailJson' in check ? parseWireJson(check.detailJson) : (check.detail ?? null),
});

export const amountText = (amount: Decimal): string => amount.toFixed(2);
