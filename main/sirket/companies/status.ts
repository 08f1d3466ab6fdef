import { z } from 'zod';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import type { CompanyStatus } from '#shared/sirket/companies/company-types.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { companies } from '../../db/schema/index.ts';
import { listRecordHistory } from '../../db/stores/history.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord, changeStatus, type StatusChange } from '../../router/guards.ts';
import { toCompany } from './company.ts';

/** Nobody takes up his business for so short a time: the company was opened to record its last returns. */
const OPENED_FOR_RECORDS_DAYS = 31;

/** A closed company that goes into the archive keeps its day there. */
const storedClosing = z.object({ closedFrom: z.string() });

/** The day on which the company had been closed before it was opened again lately; none where its business has gone on. */
export function earlierClosing(ctx: HandlerContext, { id, status }: CompanyRow): string | null {
  if (status !== 'aktif') return null;
  const [opened, closed] = listRecordHistory(ctx.db, 'companies', id).filter(
    ({ action }) => action === 'status',
  );
  const days = opened && daysBetween(localDateIso(new Date(opened.changedAt)), todayOf(ctx));
  if (!closed || (days ?? Number.POSITIVE_INFINITY) > OPENED_FOR_RECORDS_DAYS) return null;
  return storedClosing.safeParse(parseJson(closed.payloadJson)).data?.closedFrom ?? null;
}

export function saveStatus(
  ctx: HandlerContext,
  company: CompanyRow,
  change: StatusChange<CompanyStatus>,
): Company {
  const current = { ...company, closedFrom: company.closedFrom ?? earlierClosing(ctx, company) };
  const saved = changeStatus(ctx, companies, current, change, ['aktif', 'kapali']);
  auditRecord(ctx, {
    table: 'companies',
    id: company.id,
    companyId: company.id,
    before: { status: company.status },
    after: { status: saved.status },
    reason: change.reason,
  });
  return toCompany(saved);
}
