// Run by itself: writes into the data file without end and names each record once it is committed.
import { writeSync } from 'node:fs';
import { appendAudit } from '../db/audit/log.ts';
import { withTransaction } from '../db/connection.ts';
import { saveWithHistory, systemContext } from '../db/history/save.ts';
import { nowIso } from '../db/ids.ts';
import { initializeDatabase } from '../db/initialize.ts';
import { companies } from '../db/schema/index.ts';

const { handle } = initializeDatabase(process.argv[2] ?? '');
for (let number = 0; ; number++) {
  const at = nowIso();
  const { id } = withTransaction(handle, () => {
    const company = saveWithHistory(
      companies,
      { code: `${number}`, name: 'Ada' },
      systemContext(handle.db, at),
    );
    appendAudit(handle.db, { at, userId: null, username: null, action: 'a.b', entityId: company.id });
    return company;
  });
  writeSync(1, `${id}\n`);
}
