/*
 * Turns data issues into the kit's warning items, mapping the severity "hata" to "kritik" and
 * adding a link only where a source table is known.
 */
import { type WarningItem, WarningList } from '#kit/steps/warning-list.tsx';
import type { CashIssue } from '#shared/contracts/nakit/common.ts';
import { useOpenSource } from '../../app/links/use-links.ts';

type ListedIssue = Pick<CashIssue, 'code' | 'severity' | 'message'> & Partial<CashIssue>;

/** Data issues, each with the way to its record. */
export function IssueList({ issues, emptyText }: { issues: readonly ListedIssue[]; emptyText?: string }) {
  // Called before the early return, because hooks must run in the same order on each render.
  const openSource = useOpenSource();
  if (!issues.length && !emptyText) return null;
  // The position in the id keeps two issues with equal code and subject apart: code X without a
  // subject at index 2 becomes X-2-2.
  const items = issues.map(
    ({ code, severity, message, subjectId, sourceTable, sourceId, sourceLabel }, position): WarningItem => ({
      id: `${code}-${subjectId ?? position}-${position}`,
      code,
      severity: severity === 'hata' ? 'kritik' : severity,
      message,
      onOpenSource: sourceTable
        ? () => openSource({ table: sourceTable, id: sourceId ?? undefined, label: sourceLabel ?? undefined })
        : undefined,
    }),
  );
  return <WarningList items={items} emptyText={emptyText} />;
}
