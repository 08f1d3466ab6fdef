/*
 * Binds the SGK incentive contracts to their handlers and answers two of them here: the catalogue
 * for a given day and the archiving of a record. Other writes go straight to the handlers of
 * staff, answers, month and usage. The lists written inline first pass the workplace id through
 * ownWorkplace and query with the id of the row it returns. Handlers that evaluate a month also
 * take research shares, which a prepare step reads beforehand.
 */
import { getTableName } from 'drizzle-orm';
import { EXPIRED_INCENTIVES } from '#shared/bordro/tesvik/incentives.ts';
import {
  ELIGIBILITY_DEFINITIONS,
  SGK_LIST_CHECKED_ON,
  SGK_LIST_URL,
} from '#shared/bordro/uygunluk/catalog.ts';
import { catalogRow } from '#shared/bordro/uygunluk/catalog-view.ts';
import {
  sgkAylikKaydet,
  sgkDegerlendir,
  sgkKullanim,
  sgkKullanimGuncelle,
} from '#shared/contracts/bordro/sgk-aylik.ts';
import {
  sgkArsivle,
  sgkCalisanKaydet,
  sgkCalisanlar,
  sgkCalisanTopluAktar,
  sgkHakKaydet,
  sgkHaklar,
  sgkIsyeriKaydet,
  sgkIsyerleri,
  sgkKatalog,
  sgkSartKaydet,
  sgkSartlar,
} from '#shared/contracts/bordro/sgk-kayitlar.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { findById } from '../../db/history/save.ts';
import { sgkAssessments, sgkEmployees, sgkEntitlements, sgkWorkplaces } from '../../db/schema/index.ts';
import { listSgkAssessments, listSgkEntitlements } from '../../db/stores/bordro/sgk-answers.ts';
import { listSgkEmployees } from '../../db/stores/bordro/sgk-staff.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { own, ownWorkplace } from './access.ts';
import { saveAnswer, saveEntitlement } from './answers.ts';
import { evaluateMonth, saveMonth } from './month.ts';
import { readResearchShares } from './research-share.ts';
import { importEmployees, listWorkplaces, saveEmployee, saveWorkplace } from './staff.ts';
import { listUsage, updateUsage } from './usage.ts';

export function registerSgkTesvikService(router: Router): void {
  // Without a day in the input, the local day of the context's clock counts, and the day used is
  // returned with the rows.
  router.handle(sgkKatalog, ({ asOf }, { nowDate }) => catalogOn(asOf ?? localDateIso(nowDate)));
  router.handle(sgkIsyerleri, listWorkplaces);
  router.handle(sgkIsyeriKaydet, saveWorkplace);
  router.handle(sgkCalisanlar, ({ workplaceId, includeArchived }, ctx) =>
    listSgkEmployees(ctx.db, ownWorkplace(ctx, workplaceId).id, includeArchived),
  );
  router.handle(sgkCalisanKaydet, saveEmployee);
  router.handle(sgkCalisanTopluAktar, importEmployees);
  router.handle(sgkSartlar, ({ workplaceId }, ctx) =>
    listSgkAssessments(ctx.db, ownWorkplace(ctx, workplaceId).id),
  );
  router.handle(sgkSartKaydet, saveAnswer);
  router.handle(sgkHaklar, ({ workplaceId }, ctx) =>
    listSgkEntitlements(ctx.db, ownWorkplace(ctx, workplaceId).id),
  );
  router.handle(sgkHakKaydet, saveEntitlement);
  router.handle(sgkArsivle, archive);
  // What readResearchShares yields reaches the handler as its third argument. The usage list needs
  // it as well, because for a given period it evaluates the saved month anew.
  router.handle(sgkDegerlendir, evaluateMonth, { prepare: readResearchShares });
  router.handle(sgkAylikKaydet, saveMonth, { prepare: readResearchShares });
  router.handle(sgkKullanim, listUsage, { prepare: readResearchShares });
  router.handle(sgkKullanimGuncelle, updateUsage);
}

const catalogOn = (asOf: string) => ({
  asOf,
  listUrl: SGK_LIST_URL,
  listCheckedOn: SGK_LIST_CHECKED_ON,
  items: ELIGIBILITY_DEFINITIONS.map((definition) => catalogRow(definition, asOf)),
  expired: [...EXPIRED_INCENTIVES],
});

/**
 * The keys are the archive targets of the contract. Usage rows have no entry, so this route can't
 * archive them.
 */
const ARCHIVED_TABLES = {
  isyeri: sgkWorkplaces,
  calisan: sgkEmployees,
  sart: sgkAssessments,
  hak: sgkEntitlements,
};

function archive({ target, id, version, reason }: InputOf<typeof sgkArsivle>, ctx: HandlerContext) {
  const table = ARCHIVED_TABLES[target];
  const row = own(ctx, findById(ctx, table, id), 'Kayıt');
  // Tested ahead of changeStatus so that archiving twice gets its own message.
  if (row.status === 'arsiv') throw new ZvError('DOGRULAMA', 'Kayıt zaten arşivde.');
  // Only this one row changes. Employees of an archived workplace keep their own status, while
  // hiringCompany refuses to add or update employees there from then on.
  changeStatus(ctx, table, row, { version, status: 'arsiv', reason }, ['aktif']);
  auditRecord(ctx, {
    table: getTableName(table),
    id,
    companyId: row.companyId,
    before: { status: row.status },
    after: { status: 'arsiv' },
    reason,
  });
  return { ok: true } as const;
}
