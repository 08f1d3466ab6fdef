/*
 * Decides whether one year of a backup may go into the program, answering with a sentence for the
 * user or with null. The checks run from the card to the period to the books already in that
 * period, and the first hindrance is the one returned. Consents come from the order and rights
 * from the signed-in user.
 */
import type { ProcedureContract } from '#shared/contracts/define.ts';
import { companiesCreate, companiesRestore } from '#shared/contracts/sirket/companies.ts';
import { periodsCreate } from '#shared/contracts/sirket/periods.ts';
import type { CompanyRow } from '../../db/stores/sirket/companies.ts';
import { findPeriodOfDays } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';
import { yearInTheWay } from '../../sirket/periods/year-in-the-way.ts';
import { otherFirmsBooks } from '../sources/firm.ts';
import { companiesByTaxNo } from './matching.ts';
import type { ReadYear, TransferOrder } from './read.ts';

function may(ctx: HandlerContext, { permission, module }: ProcedureContract): boolean {
  const { modules } = ctx.requireUser();
  return (permission === 'public' || ctx.hasPermission(permission)) && (!module || modules.includes(module));
}

/** Why the year can't be transferred. Asked before anything is written for it. */
export function obstacleOf(
  ctx: HandlerContext,
  order: TransferOrder,
  year: Pick<ReadYear, 'kimlikNo' | 'yil' | 'days' | 'firma'>,
  company: CompanyRow | undefined,
) {
  if (!company) {
    // This lookup isn't narrowed to certain companies, while readTransfer looks among those the
    // user may see. A card found here but not there means missing access, and opening another
    // would give one tax number two cards.
    if (companiesByTaxNo(ctx.db).has(year.kimlikNo)) return 'Bu firmanın şirket kartına erişim yetkiniz yok.';
    if (!order.yeniSirketAc) return 'Firma kayıtlı değil; şirket kartı açılmasını onaylayın.';
    return may(ctx, companiesCreate) ? null : 'Firma kayıtlı değil ve şirket kartı açma yetkiniz yok.';
  }
  if (company.status === 'kapali') return 'Şirket kapalı; aktarmadan önce şirketi yeniden açın.';
  if (company.status === 'arsiv' && !order.arsivdenCikar)
    return 'Şirket kartı arşivde; kullanılmasını onaylayın.';
  // Consent alone isn't enough: the user also needs the right to restore the card.
  if (company.status === 'arsiv' && !may(ctx, companiesRestore))
    return 'Şirket kartı arşivde ve arşivden çıkarma yetkiniz yok.';
  const period = findPeriodOfDays(ctx.db, company.id, year.days);
  if (!period && !may(ctx, periodsCreate)) return `${year.yil} dönemi açılmamış ve dönem açma yetkiniz yok.`;
  if (period?.status === 'arsiv') return `${year.yil} dönemi arşivde; önce Şirketler ekranından geri alın.`;
  // Matters just when a period has to be opened, since another one may already stand in the way of
  // those days.
  const otherYear = period ? null : yearInTheWay(ctx.db, company.id, year.days);
  if (otherYear) return otherYear;
  // Without a period there are no books of another firm to collide with.
  const place = period && { companyId: company.id, periodId: period.id, program: 'gms' as const };
  return place ? otherFirmsBooks(ctx.db, place, year.firma) : null;
}
