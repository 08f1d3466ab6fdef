// What services earn that are used abroad alone may be free of tax: a trial balance only tells that there were such sales.

import { parameterDecimal, resolveParameter } from '#shared/parametre/versions.ts';
import { formatPercent } from '#shared/text/display.ts';
import { foldChars } from '#shared/text/folding.ts';
import type { Db } from '../../db/connection.ts';
import { companyYears, lawDayOfNamedYear } from '../../db/stores/sirket/fiscal-years.ts';
import { listIhracServiceExports } from '../../db/stores/tesvik/ihracat/records.ts';
import { listTgbRevenues } from '../../db/stores/tesvik/teknokent/lines.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import type { MizanSatiri, MizanSatirlari } from './analysis.ts';

const DEDUCTION = 'KV_HIZMET_IHRACATI_INDIRIMI';

/**
 * Activities of the law's services: software, data, accounts, architects, engineers, tests, design, call centres, and with a
 * permission schools and clinics.
 */
const SERVICES = ['582', '62', '63', '692', '71', '741', '822', '85', '86'];
const ABROAD = /\b(yurt ?disi|ihrac)/;

export const isSoldAbroad = ({ kod, ad, alacak, net }: MizanSatiri): boolean =>
  (kod.startsWith('601') || (/^60[02]/.test(kod) && ABROAD.test(foldChars(ad)))) &&
  (alacak.gt(0) || net.lt(0));

/** Nothing once a year's services, or those of a technology zone, are recorded: their own screens tell what they save. */
export function servicesAbroad(
  db: Db,
  companyId: string,
  { periodStart: from, periodEnd: to }: Pick<MizanSatirlari['run'], 'periodStart' | 'periodEnd'>,
  lines: readonly MizanSatiri[],
): string | null {
  const activity = requireCompany(db, companyId).naceCode?.replaceAll('.', '') ?? '';
  if (!SERVICES.some((service) => activity.startsWith(service)) || !lines.some(isSoldAbroad)) return null;
  const year = companyYears(db, companyId).nameAt(to);
  const companyIds = [companyId];
  if (listIhracServiceExports(db, { companyIds, taxYear: year }).length) return null;
  if (listTgbRevenues(db, { companyIds, from, to, limit: 1 }).length) return null;
  const lawDay = lawDayOfNamedYear(db, companyId, year);
  const rate = parameterDecimal(resolveParameter(legalParameterSet(db).set, DEDUCTION, lawDay));
  return rate
    ? `Yurt dışı satış (601) var: yurt dışındaki müşteriye verilen ve yalnız orada yararlanılan yazılım, mühendislik, tasarım gibi hizmetlerin kazancı, tamamı yıllık beyannamenin son gününe kadar Türkiye’ye getirilirse ${formatPercent(rate, 0)} oranında kazançtan düşülür (KVK md. 10/1-ğ, GVK md. 89/13). Hizmet İhracatı Desteği ekranında kaydedin.`
    : null;
}
