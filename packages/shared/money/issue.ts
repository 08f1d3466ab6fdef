import type { SourceRef } from './source-ref.ts';

export const ISSUE_SEVERITIES = ['hata', 'uyari', 'bilgi'] as const;
export type IssueSeverity = (typeof ISSUE_SEVERITIES)[number];

/** What a calculation found wrong or missing in the records that it was given. */
export interface Issue {
  code: string;
  severity: IssueSeverity;
  message: string;
  /** The record that it is about. */
  subjectId?: string;
  companyId?: string;
  bankId?: string;
  sources?: readonly SourceRef[];
}

export const issue = (
  code: string,
  severity: IssueSeverity,
  message: string,
  extra: Omit<Issue, 'code' | 'severity' | 'message'> = {},
): Issue => ({ code, severity, message, ...extra });

export const dedupeIssues = (issues: readonly Issue[]): Issue[] => [
  ...new Map(issues.map((one) => [`${one.code}|${one.subjectId}|${one.message}`, one])).values(),
];
