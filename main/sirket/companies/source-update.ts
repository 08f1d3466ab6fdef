import type { InputOf } from '#shared/contracts/define.ts';
import type { Company, companiesKaynaktanGuncelle } from '#shared/contracts/sirket/companies.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { ApplicableValues } from '#shared/sirket/companies/firm-info.ts';
import {
  COMPANY_SOURCE_FIELD_LABELS,
  type CompanySourceField,
} from '#shared/sirket/companies/source-fields.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies } from '../../db/schema/index.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany, toCompany } from './company.ts';
import { discardFirmInfoPreview, findFirmInfoPreview } from './firm-info-previews.ts';

/** Writes the chosen fields of a firm card, read shortly before, on the company's card. */
export function updateFromSource(
  router: Router,
  { id, version, previewId, fields }: InputOf<typeof companiesKaynaktanGuncelle>,
  ctx: HandlerContext,
): Company {
  const user = ctx.requireUser();
  const company = requireCompany(ctx.db, id);
  const preview = findFirmInfoPreview(router, previewId, user.id, id, ctx.nowDate.getTime());
  const { origin, sourceId, reasonText: reason } = preview;

  const before: Partial<Record<CompanySourceField, string | null>> = {};
  const chosen: ApplicableValues = {};
  for (const field of new Set(fields)) {
    before[field] = company[field] || null;
    chosen[field] = applicableValue(preview.values, field);
  }
  const after = saveWithHistory(companies, { id, version, ...chosen }, ctx.repo, reason);
  auditRecord(ctx, {
    table: 'companies',
    id,
    companyId: id,
    before,
    after: { ...chosen, kaynak: origin, kaynakBaglantisi: sourceId },
    reason,
  });
  ctx.afterCommit(() => discardFirmInfoPreview(router, previewId));
  return toCompany(after);
}

function applicableValue(values: ApplicableValues, field: CompanySourceField): string {
  const value = values[field];
  if (value) return value;
  throw fieldError(
    `fields.${field}`,
    `${COMPANY_SOURCE_FIELD_LABELS[field]} alanı için kaynakta uygulanabilir (farklı ve geçerli) bir değer yok.`,
    { issue: 'Kaynakta uygulanabilir değer yok.' },
  );
}
