import { companyNamedIn } from '#shared/sirket/companies/named-company.ts';
import { otherTaxpayerWarning } from '#shared/sirket/companies/tax-number.ts';
import { getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';

/** Warns of a file whose title names another company than the one for which it is loaded. Only companies that the user may see are named. */
export function otherCompanyWarning(
  { db, scope }: Pick<HandlerContext, 'db' | 'scope'>,
  companyId: string,
  titles: readonly string[],
): string | null {
  const companies = listCompanies(db, {
    includeArchived: true,
    companyIds: companyIdsEvenArchived({ scope }),
  });
  const own = companies.find(({ id }) => id === companyId);
  if (!own) return null;
  // An earlier card of the same taxpayer, say an archived one, is no other company.
  const others = companies.filter(({ id, taxNo }) => id !== companyId && (!taxNo || taxNo !== own.taxNo));
  const named = companyNamedIn(titles, [own, ...others], own);
  if (!named || named.company === own) return null;
  return `Dosyanın başlığında “${named.title}” yazıyor; bu ${named.company.name} şirketi. Dosya ise ${own.name} için yükleniyor. Yanlış dosyaysa başkasını seçin, yanlış şirketteyseniz üst çubuktan şirketi değiştirin.`;
}

/** Warns of a return that isn't the company's: by its tax number, else by the other company that its head names. */
export function otherReturnWarning(
  ctx: Pick<HandlerContext, 'db' | 'scope'>,
  companyId: string,
  { vkn, unvan }: { vkn: string; unvan: string },
): string | null {
  return (
    otherTaxpayerWarning(getCompany(ctx.db, companyId), vkn) ??
    otherCompanyWarning(ctx, companyId, [unvan, vkn])
  );
}
