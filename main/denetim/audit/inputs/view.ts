/*
 * Builds the data of the audit's input screen for one period. inputView takes the period, its
 * fields and the stored answers from auditedPeriod in one yielded step, then cuts the two party
 * lists through fromLedger.
 */
import type { AuditInputs } from '#shared/contracts/denetim/audit-risk.ts';
import type { Steps } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { isMarkedParty, isMarkedSupplier } from '#shared/denetim/audit/answers.ts';
import { ParameterReader } from '#shared/parametre/reader.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { type AuditScope, auditedPeriod } from './build.ts';
import { aylar } from './system-values.ts';

const MOST_LEDGER_ROWS = 500;

function fromLedger<Row extends { fromSystem: boolean }>(
  all: readonly Row[] = [],
  isMarked: (row: Row) => boolean,
) {
  const rows = all.filter(({ fromSystem }) => fromSystem);
  // Past the first 500 a row stays only if it is marked, so no marked row is lost to the cut. With
  // 620 system rows and one mark, on the 600th, the list holds 501 rows while total stays 620.
  return { rows: rows.filter((row, index) => index < MOST_LEDGER_ROWS || isMarked(row)), total: rows.length };
}

export function* inputView(scope: AuditScope, ctx: HandlerContext): Steps<AuditInputs> {
  const { period, fields, filedMonths, answers } = yield* auditedPeriod(ctx, scope);
  // Read as of today, not as of the audited period.
  const days = new ParameterReader(legalParameterSet(ctx.db).set, localDateIso(ctx.nowDate)).decimal(
    'DENETIM_IZAH_SURESI_GUN',
  );
  return {
    periodLabel: String(period.year),
    partLabel: period.partLabel,
    months: aylar(period),
    fields,
    filedMonths,
    suppliers: fromLedger(answers.tedarikci, isMarkedSupplier),
    relatedParties: fromLedger(answers.iliskili, isMarkedParty),
    explanationDays: days?.floor().toNumber() ?? null,
  };
}
