// A firm and its company are tied by the tax number; no number gets a second card.
import type { Permission } from '#shared/access/permissions.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import { companiesCreate } from '#shared/contracts/sirket/companies.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { suggestCompanyCode, takenCodes } from '#shared/kaynak/company-code.ts';
import type { Kunye } from '#shared/kaynak/kunye/kunye.ts';
import { kartDegerleri, sirketNotu, sirketTuru } from '#shared/kaynak/kunye/sirket-karti.ts';
import { inUseFirst } from '#shared/sirket/companies/company-types.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { companies } from '../../db/schema/index.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { getUserCompanyIds } from '../../db/stores/users/user-access.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { createCompany } from '../../sirket/companies/service.ts';
import { saveStatus } from '../../sirket/companies/status.ts';

const allCards = ({ db }: HandlerContext) => listCompanies(db, { includeArchived: true });
export const digitsOf = ({ taxNo }: CompanyRow) => (taxNo ?? '').replace(/\D/g, '');

/** The user's companies, with one that he opened in this very call. Of two cards with one number, the one in use is taken. */
export function companiesByTaxNo(ctx: HandlerContext): ReadonlyMap<string | null, CompanyRow> {
  const own = ctx.scope.all ? null : new Set(getUserCompanyIds(ctx.db, ctx.requireUser().id));
  const cards = new Map<string, CompanyRow>();
  for (const card of allCards(ctx).toSorted(inUseFirst))
    if (own?.has(card.id) !== false && !cards.has(digitsOf(card))) cards.set(digitsOf(card), card);
  return cards;
}

function requireCardRight(ctx: HandlerContext, permission: Permission, deed: string): void {
  if (!ctx.hasPermission(permission) || !sectionAccess(ctx.user, 'yonetim').allowed)
    throw new ZvError('YETKI_YOK', `Şirket kartını ${deed} yetkiniz yok; yöneticinize başvurun.`);
}

/** The number's card, or none when one may be opened. Refuses what `openCard` could not put to use; writes nothing. */
export function cardFor(ctx: HandlerContext, taxNo: string, mayOpen: boolean): CompanyRow | undefined {
  const card = companiesByTaxNo(ctx).get(taxNo);
  if (card?.status === 'kapali')
    throw new ZvError('DOGRULAMA', `${card.name} kapalı; önce Şirketler ekranından şirketi etkinleştirin.`);
  if (card?.status === 'arsiv') {
    if (!mayOpen)
      throw new ZvError(
        'DOGRULAMA',
        'Bu firmanın şirket kartı arşivde duruyor. Aynı vergi numarasıyla ikinci kart açılmaz; arşivden çıkarılıp yeniden kullanılması için onay verin ya da Şirketler ekranında "Seçilileri geri al" deyin.',
      );
    requireCardRight(ctx, 'edit', 'arşivden çıkarma');
  }
  if (card) return card;
  if (!mayOpen)
    throw new ZvError(
      'DOGRULAMA',
      'Bu firma Zevra’da kayıtlı değil. Şirket kartının açılmasını onaylayın ya da önce Şirketler ekranından ekleyin.',
    );
  requireCardRight(ctx, 'create', 'açma');
  if (allCards(ctx).some((other) => digitsOf(other) === taxNo))
    throw new ZvError(
      'DOGRULAMA',
      'Bu vergi numarasıyla ikinci kart açılamaz; kayıtlı şirkete erişim için yöneticinize başvurun.',
    );
  return undefined;
}

/** Brings what `cardFor` gave into use. */
export function openCard(
  ctx: HandlerContext,
  card: CompanyRow | undefined,
  kunye: Kunye,
  program: string,
  folder: string | null = null,
): CompanyRow {
  if (card?.status === 'arsiv')
    saveStatus(ctx, card, {
      version: card.version,
      status: 'aktif',
      reason: `${program} klasöründen yeniden aktarıldı`,
    });
  if (card) return requireCompany(ctx.db, card.id);
  const input = companiesCreate.input.parse({
    name: `Vergi no ${kunye.kimlikNo}`,
    ...kartDegerleri(kunye).values,
    code: suggestCompanyCode(folder ?? kunye.unvan ?? '', takenCodes(allCards(ctx))),
    companyType: sirketTuru(kunye),
    bookType: kunye.defterTuru ?? undefined,
    note: sirketNotu(kunye, program),
  });
  return requireCompany(ctx.db, createCompany(input, ctx).id);
}

export const requireCardUpdate = (ctx: HandlerContext): void => requireCardRight(ctx, 'edit', 'güncelleme');

/** Writes the file's valid values that differ; the book type, on which records rest, is left to the company's form. */
export function updateCard(ctx: HandlerContext, before: CompanyRow, kunye: Kunye, reason: string): number {
  const { values } = kartDegerleri(kunye, before);
  const changed = Object.keys(values).length;
  if (!changed) return 0;
  const after = saveWithHistory(
    companies,
    { id: before.id, version: before.version, ...values },
    ctx.repo,
    reason,
  );
  auditRecord(ctx, { table: 'companies', id: after.id, companyId: after.id, before, after, reason });
  return changed;
}
