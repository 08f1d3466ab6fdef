/*
 * Archives, restores and deletes several companies in one call. All three actions first part the
 * items into accepted and refused ones, then change the accepted ones one by one and report on
 * both. Refusals are results and not errors, so one unsuitable company doesn't hold up the rest.
 * The `CompanyRow` read while preparing is the one handed on to the change.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  BulkItem,
  BulkOutcome,
  companiesBulkArchive,
  companiesBulkDelete,
  companiesBulkRestore,
} from '#shared/contracts/sirket/archiving.ts';
import { SIRKET_SILINMIS_OLABILIR_MESAJI } from '#shared/errors/zv-error.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { refreshCompanyScope } from '../../security/session-user.ts';
import { type BulkAction, carryOut, type PreparedItems, prepareItems } from './bulk-items.ts';
import { deletabilitiesOf } from './deletability.ts';
import { removeCompany } from './removal.ts';
import { saveStatus } from './status.ts';

export function prepareCompanies(
  ctx: HandlerContext,
  items: readonly BulkItem[],
  action: BulkAction,
): PreparedItems<CompanyRow> {
  const companyIds = items.map(({ id }) => id);
  // Only deletion needs to know what hangs on the companies; for the other actions an empty list
  // spares that reading.
  const deletabilities = deletabilitiesOf(ctx.db, action === 'sil' ? companyIds : []);

  const refusalOf = (company: CompanyRow, { version }: BulkItem): string | null => {
    const label = companyLabel(company);
    const archived = company.status === 'arsiv';
    // The version comes before the rules of the action: a company seen at version 1 that now
    // stands at 2 is refused even if the action would still suit it.
    if (company.version !== version)
      return `${label} siz listeye bakarken başka bir işlemle değişmiş; listeyi yenileyip yeniden seçin.`;
    if (action === 'arsiv') return archived ? `${label} zaten arşivde.` : null;
    if (action === 'geri') return archived ? null : `${label} arşivde değil; geri alınacak bir şey yok.`;
    // A company without an entry in the map counts as not deletable, and the general message fills
    // in for the missing reason.
    const { deletable = false, reason } = deletabilities.get(company.id) ?? {};
    return deletable ? null : `${label}: ${reason ?? 'bağlı kayıt var; kalıcı silinemez, arşive alın.'}`;
  };
  return prepareItems<CompanyRow>(items, {
    // One that the user may not see is unknown to him, with its name.
    rows: listCompanies(ctx.db, { includeArchived: true, companyIds }).filter(
      ({ id }) => ctx.scope.all || ctx.scope.ids.has(id),
    ),
    labelOf: companyLabel,
    refusalOf,
    unknown: { label: 'Bilinmeyen şirket', message: SIRKET_SILINMIS_OLABILIR_MESAJI },
  });
}

export function archiveCompanies(
  { items, reason }: InputOf<typeof companiesBulkArchive>,
  ctx: HandlerContext,
): BulkOutcome {
  return carryOut(ctx, prepareCompanies(ctx, items, 'arsiv'), companyLabel, (company) => {
    // Passes on the version of the row just read, which `refusalOf` has already found equal to the
    // one the user saw.
    saveStatus(ctx, company, { version: company.version, status: 'arsiv', reason });
    return `${companyLabel(company)} arşive alındı.`;
  });
}

export function restoreCompanies(
  { items, reason }: InputOf<typeof companiesBulkRestore>,
  ctx: HandlerContext,
): BulkOutcome {
  return carryOut(ctx, prepareCompanies(ctx, items, 'geri'), companyLabel, (company) => {
    saveStatus(ctx, company, { version: company.version, status: 'aktif', reason });
    return `${companyLabel(company)} arşivden çıkarıldı.`;
  });
}

export function deleteCompanies(
  { items, reason }: InputOf<typeof companiesBulkDelete>,
  ctx: HandlerContext,
): BulkOutcome {
  const prepared = prepareCompanies(ctx, items, 'sil');
  const outcome = carryOut(ctx, prepared, companyLabel, (company) => {
    // The number of periods is known only from the removal itself, so the sentence is put together
    // after it.
    const { periodCount } = removeCompany(ctx, company, reason, { toplu: true });
    return `${companyLabel(company)} ve ${formatInteger(periodCount)} boş dönemi kalıcı silindi; son hali sürüm geçmişinde saklanır.`;
  });
  // Must follow the deletions: the session may still list the ids of companies that are now gone.
  refreshCompanyScope(ctx);
  return outcome;
}
