// What the views of startup and export records say of them.
import type { ArgeIssue } from '../arge/records.ts';

export type GirisIssue = ArgeIssue;
export type GirisSeverity = GirisIssue['severity'];

export const girisIssue = (code: string, severity: GirisSeverity, message: string): GirisIssue => ({
  code,
  severity,
  message,
});

/** Collects a subject's issues; every message begins with its name. */
export function issuesOf(subject: string) {
  // `add` pushes into this same array, so a caller that takes both out of the result sees issues
  // added later without asking again.
  const issues: GirisIssue[] = [];
  return {
    issues,
    add: (code: string, severity: GirisSeverity, text: string) =>
      void issues.push(girisIssue(code, severity, `${subject}: ${text}`)),
  };
}

export interface IssueEntry {
  companyId: string;
  issue: GirisIssue;
}

export const entriesOf = (companyId: string, issues: readonly GirisIssue[]): IssueEntry[] =>
  issues.map((issue) => ({ companyId, issue }));

const MOST_ATTENTION = 12;
/**
 * The filter keeps the incoming order, so within one severity the issues stay as the records gave
 * them.
 */
const ofSeverity = (entries: readonly IssueEntry[], severity: GirisSeverity) =>
  entries.filter(({ issue }) => issue.severity === severity);
/** Critical ones first; what is only good to know asks for nothing. */
const serious = (entries: readonly IssueEntry[]) => [
  ...ofSeverity(entries, 'kritik'),
  ...ofSeverity(entries, 'uyari'),
];

export function collectAttention(
  entries: readonly IssueEntry[],
  companyNames: ReadonlyMap<string, string>,
  severalCompanies: boolean,
): string[] {
  // With several companies the prefix keeps equal messages of two companies apart; without it they
  // become the same text and merge below.
  const texts = serious(entries).map(({ companyId, issue: { message } }) =>
    severalCompanies ? `${companyNames.get(companyId) ?? 'Şirket'}: ${message}` : message,
  );
  // Duplicates go before the cut, so a repeated text takes only one of the twelve places. As the
  // critical ones lead, the cut drops warnings first.
  return [...new Set(texts)].slice(0, MOST_ATTENTION);
}

export function headlineOf(entries: readonly IssueEntry[], count: number, subject: string): string {
  const critical = ofSeverity(entries, 'kritik').length;
  const warnings = ofSeverity(entries, 'uyari').length;
  // `count` is the number of records, not of issues, and a zero here wins over whatever `entries`
  // holds.
  if (!count) return `Henüz ${subject} kaydı yok; kayıt eklendikçe bu özet dolar.`;
  if (critical)
    return `${count} ${subject} kaydında ${critical} kritik ve ${warnings} dikkat edilecek madde var; önce kritik olanları çözün.`;
  if (warnings)
    return `${count} ${subject} kaydında ${warnings} dikkat edilecek madde var; kritik madde yok.`;
  return `${count} ${subject} kaydında açık bir uyarı çıkmadı; bu, mevzuata uygunluğun teyit edildiği anlamına gelmez.`;
}

/** The steps that the issues call for, by their codes; `fallback` alone when none does. */
export function collectNext(
  entries: readonly IssueEntry[],
  steps: Readonly<Record<string, string>>,
  fallback: string,
): string[] {
  // A code without a step gives an empty list, which `flatMap` drops. Steps keep the order of
  // severity, and two codes that lead to the same step show it once.
  const called = serious(entries).flatMap(({ issue: { code } }) => steps[code] ?? []);
  return called.length ? [...new Set(called)] : [fallback];
}
