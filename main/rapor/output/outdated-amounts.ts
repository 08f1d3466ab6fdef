// A saved report of records hears whatever has become of them: it is built once more for its own day and compared.
import { setImmediate } from 'node:timers/promises';
import { ZvError } from '#shared/errors/zv-error.ts';
import { storedJson } from '#shared/wire/parse-json.ts';
import { knownUntilWritten } from '../../db/stores/known-until-written.ts';
import type { GeneratedReportRow } from '../../db/stores/rapor/generated-reports.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import { getUser } from '../../db/stores/users/users.ts';
import { buildSessionUser } from '../../security/session-user.ts';
import { reportRegistry } from '../definitions/registry.ts';
import { PRINTED } from '../pipeline/amounts.ts';
import { buildReportDocument } from '../pipeline/build.ts';
import type { ReportEnv } from '../pipeline/environment.ts';

const OUTDATED =
  'Rapor bugün başka tutarlar yazardı: dayandığı kayıtlar ya da yasal değerler sonradan değişti. Raporu yeniden üretin.';

async function compare(env: ReportEnv, row: GeneratedReportRow): Promise<string | null> {
  const { reportCode, companyId, filtersJson, booksJson, createdAt, createdBy } = row;
  const then = storedJson<string[]>(booksJson)?.find((note) => note.startsWith(PRINTED));
  const definition = reportRegistry.get(reportCode);
  const maker = createdBy && getUser(env.db, createdBy);
  // An archived company's records count nowhere any more; what was printed of them stays.
  const isPutAway = companyId && getCompany(env.db, companyId)?.status === 'arsiv';
  if (!then || !definition || !maker || isPutAway) return null;
  // The window is answered between two reports.
  await setImmediate();
  try {
    const { books } = await buildReportDocument({
      env,
      definition,
      user: buildSessionUser(env.db, maker, null),
      now: new Date(createdAt),
      params: storedJson(filtersJson) ?? {},
    });
    return books.includes(then) ? null : OUTDATED;
  } catch (error) {
    if (!(error instanceof ZvError)) throw error;
    // Its maker may have lost the right to it since; whatever else is refused lies in the records.
    return error.code === 'YETKI_YOK' ? null : `Bu rapor bugün üretilemiyor. ${error.message}`;
  }
}

const known = knownUntilWritten<string | null>();

/** Why a saved report would print other amounts today. */
export async function outdatedAmounts(env: ReportEnv, row: GeneratedReportRow): Promise<string | null> {
  const answers = known(env.db);
  const before = answers.get(row.id);
  const outdated = before === undefined ? await compare(env, row) : before;
  answers.set(row.id, outdated);
  return outdated;
}
