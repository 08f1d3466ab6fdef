import type { Db } from '../connection.ts';

const CLOSABLE_TABLES = ['companies', 'banks', 'bank_accounts', 'products', 'intercompany_entries'];

/** An earlier build didn't keep on which day a record was closed; its history did. */
export function fillClosingDays({ statements }: Db): void {
  for (const table of CLOSABLE_TABLES)
    statements
      .prepare(
        `UPDATE ${table} SET closed_from = (
           SELECT date(max(changed_at), 'localtime') FROM record_history
           WHERE record_id = ${table}.id AND table_name = '${table}' AND action = 'status'
             AND superseded_by_restore IS NULL AND payload_json ->> '$.status' = 'kapali')
         WHERE status = 'kapali' AND closed_from IS NULL`,
      )
      .run();
}
