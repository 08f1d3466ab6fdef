/*
 * Archives technopark records and brings them back. setTgbStatus picks the entry for the change's
 * target; the entry loads the row of its table and hands it to setArchiveStatus with a callback.
 * For a status other than 'arsiv' the callback asks for an active company and then runs the
 * entry's own checks. Those refuse by throwing: first when an active record already holds the same
 * place, then when something the row refers to can't be opened.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { teknokentDurumDegistir } from '#shared/contracts/tesvik/teknokent/projects.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { TgbTarget } from '#shared/tesvik/teknokent/records.ts';
import {
  tgbActivities,
  tgbCalculations,
  tgbExpenseAttributions,
  tgbIpRights,
  tgbPoolLines,
  tgbRegistrations,
  tgbReports,
  tgbRevenueAssessments,
} from '../../db/schema/index.ts';
import {
  findActiveAssessment,
  findActiveAttribution,
  findActiveTgbRegistration,
} from '../../db/stores/tesvik/teknokent/records.ts';
import { findActiveTgbReport } from '../../db/stores/tesvik/teknokent/reports.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireActiveCompany, requireOwned } from '../../router/guards.ts';
import { type CompanyRecordTable, setArchiveStatus } from '../../router/records.ts';
import { openProject } from '../destek/refs.ts';
import { registeredProject } from './project.ts';
import { openAttributedExpense, openCalculation, openRevenue, revenueLinks } from './records.ts';
import { openTemplate } from './zone-reports.ts';

type Change = InputOf<typeof teknokentDurumDegistir>;

/**
 * The finders' result goes in as it is: a found row refuses the change, while null or undefined
 * lets it through.
 */
const refuseIf = (clash: unknown, message: string) => {
  if (clash) throw new ZvError('DOGRULAMA', message);
};

/** A record that comes back has to pass what its save would ask. */
function target<T extends CompanyRecordTable>(
  table: T,
  restore?: (row: T['$inferSelect'], ctx: HandlerContext) => void,
) {
  return (change: Change, ctx: HandlerContext) => {
    const row = requireOwned(ctx, table, change, 'Kayıt');
    setArchiveStatus(ctx, table, row, change, () => {
      // Archiving leaves here, so neither the company's state nor the row's references can block
      // it in this callback.
      if (change.status === 'arsiv') return;
      requireActiveCompany(ctx, row.companyId);
      // Optional, because a calculation file (`hesap`) has no further checks of its own.
      restore?.(row, ctx);
    });
  };
}

/**
 * Called only for its refusals; `void` drops the project it returns.
 */
const ofProject = ({ companyId, projectId }: { companyId: string; projectId: string }, ctx: HandlerContext) =>
  void registeredProject(ctx, companyId, projectId);

/**
 * The Record type makes an entry compulsory: a new TgbTarget without one fails type checking.
 */
const STATUS_TARGETS: Readonly<Record<TgbTarget, (change: Change, ctx: HandlerContext) => void>> = {
  kabul: target(tgbRegistrations, (row, ctx) => {
    refuseIf(
      findActiveTgbRegistration(ctx.db, row.projectId),
      'Bu projenin etkin bir TGB kaydı var; yeniden etkinleştirilemez.',
    );
    // The check above has just shown that the project has no active registration, so this entry
    // asks openProject and not ofProject as the others do.
    openProject(ctx, row.companyId, row.projectId);
  }),
  faaliyet: target(tgbActivities, ofProject),
  'fikri-hak': target(tgbIpRights, ofProject),
  degerlendirme: target(tgbRevenueAssessments, (row, ctx) => {
    // Looked up by the revenue line alone, so an active assessment under another project refuses
    // this one, too.
    refuseIf(
      findActiveAssessment(ctx.db, row.revenueId),
      'Bu gelir satırının etkin bir değerlendirmesi var; yeniden etkinleştirilemez.',
    );
    openRevenue(ctx, row.companyId, row.revenueId);
    ofProject(row, ctx);
    revenueLinks(ctx, row.projectId, row);
  }),
  atif: target(tgbExpenseAttributions, (row, ctx) => {
    refuseIf(
      findActiveAttribution(ctx.db, row.expenseId),
      'Bu giderin etkin bir atfı var; yeniden etkinleştirilemez.',
    );
    openAttributedExpense(ctx, row.companyId, row.expenseId);
    ofProject(row, ctx);
  }),
  hesap: target(tgbCalculations),
  havuz: target(tgbPoolLines, (row, ctx) => void openCalculation(ctx, row.companyId, row.calculationId)),
  rapor: target(tgbReports, (row, ctx) => {
    refuseIf(
      findActiveTgbReport(ctx.db, row),
      'Bu şablon ve dönem için etkin bir rapor kaydı var; yeniden etkinleştirilemez.',
    );
    // openTemplate refuses an archived template, so a report whose template is in the archive can
    // come back only after the template does.
    openTemplate(ctx, row.templateId);
  }),
};

export function setTgbStatus(change: Change, ctx: HandlerContext) {
  STATUS_TARGETS[change.target](change, ctx);
  return { ok: true } as const;
}
