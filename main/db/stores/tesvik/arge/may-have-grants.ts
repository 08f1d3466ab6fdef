import type { Db } from '../../../connection.ts';

/** Whether a company has any record that may hold a grant: most have none, and needn't be asked for its details. */
export const mayHaveGrants = (db: Db, companyId: string): boolean =>
  db.statements
    .prepare(
      `SELECT 1 WHERE EXISTS (SELECT 1 FROM destek_supports WHERE company_id = ?1)
         OR EXISTS (SELECT 1 FROM tkd_files WHERE company_id = ?1)
         OR EXISTS (SELECT 1 FROM kos_support_lines WHERE company_id = ?1)`,
    )
    .get(companyId) !== undefined;
