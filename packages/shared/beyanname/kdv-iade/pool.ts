// The invoices of a refund period from all sources, each of them once.

import { forEachInSteps, type Steps, sortedInSteps } from '../../data/steps.ts';
import { lastDayOfMonth } from '../../sirket/periods/period-label.ts';
import { compareText } from '../../text/folding.ts';
import type { InvoiceDirection, KdvKirilimi } from '../efatura/invoice.ts';
import { tlKarsiligi } from '../efatura/lira.ts';
import { type InvoiceIdentity, xmlFaturalariniBirlestir } from '../efatura/merge.ts';
import type { SatisTuru } from '../mutabakat/invoice-list.ts';
import { KDV_IADE_DOSYA_TOLERANS } from './definitions.ts';

/** Amounts are kuruş of its currency. */
export interface IadeFaturasi extends InvoiceIdentity {
  kaynak: 'xml' | 'excel';
  /** As the document has it. */
  yon: InvoiceDirection;
  belgeNo: string;
  iade: boolean;
  paraBirimi: string;
  kur: string | null;
  profil: string | null;
  tip: string | null;
  satisTuru: SatisTuru | null;
  /** The day on which exported goods left the country, as the ledger has it: it decides on the period. */
  cikisGunu: string | null;
  /** The ledger proves that its exported goods have not left within the period. */
  cikmadi?: boolean;
  /** Some of its exported goods have come back, as the ledger has it. */
  geriGeldi?: boolean;
  matrahMinor: number | null;
  /** What was charged, or what the company reckoned on its own sales. */
  kdvMinor: number | null;
  tevkifatMinor: number | null;
  malHizmet: string | null;
  kirilimlar: readonly KdvKirilimi[];
  dogrulanmali: boolean;
}

export interface DonemAraligi {
  baslangic: string;
  bitis: string;
}

/** Of a month or a year. */
export const iadeDonemAraligi = (donem: string): DonemAraligi =>
  donem.includes('-')
    ? { baslangic: `${donem}-01`, bitis: lastDayOfMonth(donem) }
    : { baslangic: `${donem}-01-01`, bitis: `${donem}-12-31` };

/** Whoever returns goods issues the invoice, so a return counts on the other side than its document. */
export const etkinYon = ({ yon, iade }: IadeFaturasi): InvoiceDirection =>
  (yon === 'satis') !== iade ? 'satis' : 'alis';

export const inLira = ({ paraBirimi, kur }: IadeFaturasi, minor: number | null): number | null =>
  tlKarsiligi(minor, paraBirimi, kur);

/**
 * The VAT and the withheld part with which an invoice counts: of returned goods only what wasn't withheld is corrected
 * (KDV Genel Uygulama Tebliği I/C-2.1.4.1).
 */
export function sayilanKdv({
  iade,
  kdvMinor,
  tevkifatMinor,
}: IadeFaturasi): Pick<IadeFaturasi, 'kdvMinor' | 'tevkifatMinor'> {
  if (!iade || !tevkifatMinor || kdvMinor === null) return { kdvMinor, tevkifatMinor };
  return { kdvMinor: Math.abs(kdvMinor) - Math.abs(tevkifatMinor), tevkifatMinor: 0 };
}

export interface TutarFarki {
  yon: InvoiceDirection;
  belgeNo: string;
  xmlMatrahMinor: number;
  excelMatrahMinor: number;
}

export interface IadeHavuzu {
  faturalar: IadeFaturasi[];
  mukerrerler: IadeFaturasi[];
  tutarFarklari: TutarFarki[];
}

function amountDifference(
  xml: IadeFaturasi,
  { matrahMinor: excelMatrahMinor }: IadeFaturasi,
): TutarFarki | null {
  const xmlMatrahMinor = inLira(xml, xml.matrahMinor);
  if (xml.kaynak !== 'xml' || xmlMatrahMinor === null || excelMatrahMinor === null) return null;
  const differs =
    Math.abs(Math.abs(xmlMatrahMinor) - Math.abs(excelMatrahMinor)) > KDV_IADE_DOSYA_TOLERANS.value.kurus;
  return differs ? { yon: etkinYon(xml), belgeNo: xml.belgeNo, xmlMatrahMinor, excelMatrahMinor } : null;
}

/** Of an invoice that is known twice, the XML counts. */
export function* havuzOlustur(
  invoices: readonly IadeFaturasi[],
  { baslangic, bitis }: DonemAraligi,
): Steps<IadeHavuzu> {
  const sides = {
    alis: { xml: [] as IadeFaturasi[], excel: [] as IadeFaturasi[] },
    satis: { xml: [] as IadeFaturasi[], excel: [] as IadeFaturasi[] },
  };
  yield* forEachInSteps(invoices, (invoice) => {
    const { yon, kaynak, tarih, cikisGunu } = invoice;
    const day = cikisGunu ?? tarih;
    if (day >= baslangic && day <= bitis) sides[yon][kaynak].push(invoice);
  });
  const all: IadeFaturasi[] = [];
  const repeated = [];
  for (const { xml, excel } of Object.values(sides)) {
    const { eklenecek, mukerrerler } = yield* xmlFaturalariniBirlestir(xml, excel);
    for (const some of [xml, eklenecek]) yield* forEachInSteps(some, (invoice) => all.push(invoice));
    for (const one of mukerrerler) repeated.push(one);
  }
  return {
    faturalar: yield* sortedInSteps(all, (a, b) =>
      a.tarih === b.tarih ? compareText(a.belgeNo, b.belgeNo) : a.tarih < b.tarih ? -1 : 1,
    ),
    mukerrerler: repeated.map(({ fatura }) => fatura),
    tutarFarklari: repeated.flatMap(({ asli, fatura }) => amountDifference(asli, fatura) ?? []),
  };
}

/** An invoice whose base is known in lira. */
export interface HazirFatura {
  fatura: IadeFaturasi;
  matrahTl: number;
}

export interface YonOzeti {
  faturalar: readonly IadeFaturasi[];
  hazir: HazirFatura[];
  /** How many have no rate into lira, and how many no base. */
  kursuz: number;
  matrahsiz: number;
}

/** Those of the pool that are wanted, as far as they can be listed. */
export function* hazirla(pool: IadeHavuzu, isWanted: (invoice: IadeFaturasi) => boolean): Steps<YonOzeti> {
  const faturalar: IadeFaturasi[] = [];
  const hazir: HazirFatura[] = [];
  let matrahsiz = 0;
  yield* forEachInSteps(pool.faturalar, (fatura) => {
    if (!isWanted(fatura)) return;
    faturalar.push(fatura);
    if (fatura.matrahMinor === null) matrahsiz++;
    const matrahTl = inLira(fatura, fatura.matrahMinor);
    if (matrahTl !== null) hazir.push({ fatura, matrahTl });
  });
  return { faturalar, hazir, matrahsiz, kursuz: faturalar.length - hazir.length - matrahsiz };
}

export const ozetle = (pool: IadeHavuzu, direction: InvoiceDirection): Steps<YonOzeti> =>
  hazirla(pool, (invoice) => etkinYon(invoice) === direction);
