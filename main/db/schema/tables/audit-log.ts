import { index, text } from 'drizzle-orm/sqlite-core';
import { idColumn } from '../columns.ts';
import { table } from '../table.ts';

/** Who did what: each row carries the hash of the row before it. Chain order is rowid order. */
export const auditLog = table(
  'audit_log',
  {
    id: idColumn(),
    at: text().notNull(),
    userId: text(),
    username: text(),
    action: text().notNull(),
    entityTable: text(),
    entityId: text(),
    companyId: text(),
    beforeJson: text(),
    afterJson: text(),
    reason: text(),
    prevHash: text().notNull(),
    hash: text().notNull(),
    /** The row's place in the chain of the backup from which a restore copied it. */
    sourcePrevHash: text(),
    sourceHash: text(),
  },
  (t) => [
    index('audit_log_at_idx').on(t.at),
    index('audit_log_action_idx').on(t.action),
    index('audit_log_entity_idx').on(t.entityTable, t.entityId),
    index('audit_log_company_idx').on(t.companyId, t.at, t.id),
    index('audit_log_user_idx').on(t.userId, t.username),
  ],
);
