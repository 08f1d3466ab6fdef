/*
 * Applies values that a user has just read from an outside firm card and picked field by field.
 * The values come from the preview kept on the server, not from the request, which names just the
 * preview and the fields. All chosen fields are judged before the one save, so a single unusable
 * field stops the call with nothing written. The preview is discarded once the write has been
 * committed.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { Company, companiesKaynaktanGuncelle } from '#shared/contracts/sirket/companies.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { ApplicableValues, FirmFieldJudgement } from '#shared/sirket/companies/firm-info.ts';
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
  // The lookup takes the user, the company and the time besides the id, and it comes before any
  // field is judged.
  const preview = findFirmInfoPreview(router, previewId, user.id, id, ctx.nowDate.getTime());
  const { origin, sourceId, reasonText: reason } = preview;

  // Holds just the chosen fields, so the audit record shows what was replaced and not the whole
  // card.
  const before: Partial<Record<CompanySourceField, string | null>> = {};
  const chosen: ApplicableValues = {};
  // The set drops repeated names, so a field sent twice is judged and recorded once.
  for (const field of new Set(fields)) {
    // An empty column counts as null, the form in which it is compared with the preview's current
    // value.
    const current = company[field] || null;
    before[field] = current;
    chosen[field] = applicableValue(preview.fields, field, current);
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
  // Waits for the commit: if the write is rolled back, the preview remains and the user can try
  // again without reading the source anew.
  ctx.afterCommit(() => discardFirmInfoPreview(router, previewId));
  return toCompany(after);
}

/** The user chose between two values: if the company's is another one by now, he hasn't seen what he would replace. */
function applicableValue(
  fields: readonly FirmFieldJudgement[],
  field: CompanySourceField,
  current: string | null,
): string {
  const judged = fields.find(({ key }) => key === field);
  if (judged?.status === 'farkli' && judged.source) {
    // With 'Ada Ltd.' in the preview and 'Ada' on the card, the comparison fails and the update is
    // refused, even though the source value itself would be applicable.
    if (judged.current === current) return judged.source;
    throw fieldError(
      `fields.${field}`,
      `${COMPANY_SOURCE_FIELD_LABELS[field]} alanı kaynak okunduktan sonra şirket kartında değişti. Bilgileri kaynaktan yeniden okuyun.`,
      { issue: 'Şirket kartında değişti.' },
    );
  }
  throw fieldError(
    `fields.${field}`,
    `${COMPANY_SOURCE_FIELD_LABELS[field]} alanı için kaynakta uygulanabilir (farklı ve geçerli) bir değer yok.`,
    { issue: 'Kaynakta uygulanabilir değer yok.' },
  );
}
