import { index, text } from 'drizzle-orm/sqlite-core';
import { flagColumn, idColumn, recordColumns } from '../../columns.ts';
import { removableTable } from '../../table.ts';

export type AlertSeverity = 'kritik' | 'uyari' | 'bilgi';
export type AlertStatus = 'acik' | 'okundu' | 'kapandi';

/** The notification centre's entries; closed ones are removed after a while. */
export const alerts = removableTable(
  'alerts',
  {
    id: idColumn(),
    kind: text().notNull(),
    severity: text().$type<AlertSeverity>().notNull(),
    title: text().notNull(),
    body: text(),
    companyId: text(),
    /** The only one whom it tells; without him it is for everybody who sees its company. */
    userId: text(),
    entityTable: text(),
    entityId: text(),
    dueDate: text(),
    resolvedAt: text(),
    /** What it sums up, as ids with blanks between them, so that a further one is noticed. */
    causes: text(),
    /** A user closed it although its cause lasts. */
    dismissed: flagColumn(),
    ...recordColumns<AlertStatus>('acik'),
  },
  (t) => [
    index('alerts_source_idx').on(t.kind, t.entityTable, t.entityId, t.status),
    index('alerts_status_idx').on(t.status, t.createdAt),
  ],
);
