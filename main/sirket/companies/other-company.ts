import { companyNamedIn } from '#shared/sirket/companies/named-company.ts';
import { hasLegalForm, isIssuer, mayBeTitleOf, otherFirmIn } from '#shared/sirket/companies/other-firm.ts';
import { otherTaxpayerWarning } from '#shared/sirket/companies/tax-number.ts';
import type { Db } from '../../db/connection.ts';
import { type CompanyRow, getCompany, listCompanies } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';

type Context = Pick<HandlerContext, 'db' | 'scope'>;

/** An earlier card of the same taxpayer, say an archived one, is no other company. */
const othersThan = (db: Db, own: CompanyRow): CompanyRow[] =>
  listCompanies(db, { includeArchived: true }).filter(
    ({ id, taxNo }) => id !== own.id && (!taxNo || taxNo !== own.taxNo),
  );

const maySee = ({ scope }: Context, { id }: CompanyRow): boolean => scope.all || scope.ids.has(id);

/** Which company the titles name, if any, and in which of them. Also a company that the user may not see. */
function companyOf({ db }: Context, own: CompanyRow, titles: readonly string[]) {
  const others = othersThan(db, own);
  const named = companyNamedIn(titles, [own, ...others], own);
  return named && named.company !== own && isIssuer(named.title, named.company.name) ? null : named;
}

/** Only what the paper itself says, unless the user may see the company. */
const whoseTitle = (ctx: Context, title: string, company?: CompanyRow): string =>
  `“${title}” yazıyor; bu ${company && maySee(ctx, company) ? `${company.name} şirketi` : 'başka bir firma görünüyor'}`;

/**
 * Warns of a file whose title names another firm than the one for which it is loaded. `isOwnBook` where only the owner of the
 * books stands above such a file.
 */
export function otherCompanyWarning(
  ctx: Context,
  companyId: string,
  titles: readonly string[],
  isOwnBook = false,
): string | null {
  const own = getCompany(ctx.db, companyId);
  if (!own) return null;
  const named = companyOf(ctx, own, titles);
  if (named?.company === own) return null;
  const title = named?.title ?? otherFirmIn(titles, own, isOwnBook);
  if (!title) return null;
  return `Dosyanın başlığında ${whoseTitle(ctx, title, named?.company)}. Dosya ise ${own.name} için yükleniyor. Yanlış dosyaysa başkasını seçin, yanlış şirketteyseniz üst çubuktan şirketi değiştirin.`;
}

/** Warns of a file or list that another company's books hold already; `holds` tells which do. */
export function sameFileWarning(
  ctx: Context,
  companyId: string,
  holds: (others: readonly string[]) => ReadonlySet<string>,
): string | null {
  const own = getCompany(ctx.db, companyId);
  const others = own ? othersThan(ctx.db, own) : [];
  const held = holds(others.map(({ id }) => id));
  const holders = others.filter(({ id }) => held.has(id));
  const [first] = holders;
  if (!own || !first) return null;
  const seen = holders.find((company) => maySee(ctx, company));
  return `Aynı dosya ${seen ? `${seen.name} şirketine` : 'başka bir şirkete'} de yüklenmiş. Şimdi ${own.name} için yükleniyor. Yanlış dosyaysa başkasını seçin, yanlış şirketteyseniz üst çubuktan şirketi değiştirin.`;
}

/** Warns of a return that isn't the company's: by its tax number, else by the taxpayer's title, which every return bears. */
export function otherReturnWarning(
  ctx: Context,
  companyId: string,
  { vkn, unvan }: { vkn: string; unvan: string },
): string | null {
  const own = getCompany(ctx.db, companyId);
  const told =
    otherTaxpayerWarning(own, vkn) ?? otherCompanyWarning(ctx, companyId, [unvan, vkn].filter(Boolean));
  if (told || !own || !unvan || vkn === own.taxNo || mayBeTitleOf(own.name, unvan)) return told;
  // A person's shop has another name than he, and his two numbers can't be compared.
  if (own.taxNo && !hasLegalForm(unvan)) return null;
  const remedy = own.taxNo ? '' : ' Onunsa şirket kartına vergi numarasını yazın; bir daha sorulmaz.';
  return `Beyanname “${unvan}” adına, seçili şirket ise “${own.name}”. Beyannamenin bu şirkete ait olduğundan emin olun.${remedy}`;
}
