/*
 * Tells which assumption about the taxpayer a calculation rests on, as one Turkish sentence, or
 * null if there is nothing to say. The company's type in the year of the calculation is set
 * against the tool: first tools that tax persons, then those that are always for corporations,
 * then provisional tax, which serves both. The first rule that fits decides.
 */
import {
  isTaxedByPartners,
  MERKEZ_GV_SIRKET_TURLERI,
  WITHOUT_PARTNERS,
} from '#shared/sirket/companies/company-types.ts';
import type { VergiHesapIstegi } from '#shared/vergi/requests.ts';
import type { VergiAraci } from '#shared/vergi/tools.ts';
import type { Db } from '../../db/connection.ts';
import { companyTypeOfYear } from '../../db/stores/sirket/fiscal-years.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import type { ToolScope } from '../araclar/adapters.ts';

const KURUMLARIN_ARACLARI: readonly VergiAraci[] = ['kurumlar', 'indirimliKv'];
const YALNIZ_KURUM =
  'Seçili şirket gelir vergisi mükellefidir; bu araç kurumlar vergisi oranlarıyla hesaplar ve sonucu bu şirkete uymaz.';
const YALNIZ_IKTISADI_ISLETME =
  'Dernek, vakıf ve site yönetimi aidat, bağış ve kira geliri için kurumlar vergisi ve geçici vergi ödemez; yalnız dernek veya vakfın iktisadi işletmesi öder (KVK md. 1). Hesap, yazılan kazancın onun kazancı olduğunu varsayar.';
const YALNIZ_PAYLI_KOMANDIT =
  'Komandit şirketlerden yalnız sermayesi paylara bölünmüş olan kurumlar vergisi mükellefidir (KVK md. 2); hesap bunu varsayar. Adi komandit şirkette ortaklar gelir vergisi öder.';

const ORTAKLARIN_VERGISI =
  'Adi ortaklık ve kollektif şirket gelir vergisi ya da geçici vergi ödemez; her ortak kazançtaki payını kendi adına beyan eder (GVK md. 37). Hesap, yazılan kazancın bir ortağın payı olduğunu varsayar.';

/** What a tool takes for granted of the company, as it is or was in the year of the calculation. */
export function sirketVarsayimi(
  db: Db,
  { companyId, periodId }: Pick<ToolScope, 'companyId' | 'periodId'>,
  { arac, girdi }: VergiHesapIstegi,
): string | null {
  if (!companyId) return null;
  // The type of the calculation's own year goes first, since a company may have changed it.
  // Without a yil in the input, or without a type for that year, today's counts.
  const companyType =
    ('yil' in girdi && companyTypeOfYear(db, companyId, girdi.yil, periodId)) ||
    requireCompany(db, companyId).companyType;
  const isPersons = arac === 'gelir' || (arac === 'geciciVergi' && girdi.mukellef !== 'kurum');
  // Must stand before the corporate checks: provisional tax that isn't marked as a corporation's
  // passes them too.
  if (isPersons && isTaxedByPartners(companyType)) return ORTAKLARIN_VERGISI;
  const always = KURUMLARIN_ARACLARI.includes(arac);
  if (always && MERKEZ_GV_SIRKET_TURLERI.includes(companyType)) return YALNIZ_KURUM;
  // Beyond here come the corporate tools, and provisional tax unless it is marked as a person's.
  if (!always && (arac !== 'geciciVergi' || girdi.mukellef === 'kisi')) return null;
  if (WITHOUT_PARTNERS.includes(companyType)) return YALNIZ_IKTISADI_ISLETME;
  return companyType === 'KOMANDIT' ? YALNIZ_PAYLI_KOMANDIT : null;
}
