// An e-invoice as it is read from its XML. Amounts are kuruş of the document's currency unless their name says lira.
import { z } from 'zod';

export const EFATURA_XML_YONLERI = ['satis', 'alis'] as const;
export type InvoiceDirection = (typeof EFATURA_XML_YONLERI)[number];

export const EFATURA_XML_YON_ADLARI: Readonly<Record<InvoiceDirection, string>> = {
  satis: 'Satış',
  alis: 'Alış',
};

const text = z.string().nullable();
const minor = z.number().nullable();

export const ublSatirSchema = z.object({
  no: z.number(),
  ad: text,
  miktar: text,
  birim: text,
  matrahMinor: z.number(),
  kdvOrani: text,
  kdvMinor: minor,
  istisnaKodu: text,
  tevkifatKodu: text,
  tevkifatOrani: text,
  tevkifatMinor: minor,
  digerVergiMinor: minor,
});
export type UblSatir = z.output<typeof ublSatirSchema>;

export const kdvKirilimiSchema = z.object({
  oran: text,
  matrahMinor: minor,
  kdvMinor: minor,
  istisnaKodu: text,
});
export type KdvKirilimi = z.output<typeof kdvKirilimiSchema>;

/** `oran` is the withheld share of the VAT in percent. */
export const tevkifatSchema = z.object({ kod: text, oran: text, tutarMinor: minor });

export const ublBulguSchema = z.object({ kod: z.string(), ileti: z.string(), farkMinor: minor });
export type UblBulgu = z.output<typeof ublBulguSchema>;

export interface Party {
  kimlikTuru: string | null;
  kimlikNo: string | null;
  unvan: string | null;
}

export interface UblFatura {
  ettn: string;
  faturaNo: string;
  duzenlemeTarihi: string;
  profil: string | null;
  tip: string | null;
  iade: boolean;
  satici: Party & { kimlikNo: string };
  alici: Party;
  paraBirimi: string;
  /** Liras for one unit of the currency. */
  kur: string | null;
  matrahMinor: number;
  /** What is charged, before withholding. */
  kdvMinor: number | null;
  vergiDahilMinor: number | null;
  tevkifatMinor: number | null;
  odenecekMinor: number;
  matrahTlMinor: number | null;
  kdvTlMinor: number | null;
  odenecekTlMinor: number | null;
  satirlar: UblSatir[];
  kdvKirilimi: KdvKirilimi[];
  tevkifat: z.output<typeof tevkifatSchema>[];
  dogrulanmali: boolean;
  bulgular: UblBulgu[];
}

/** None when the company is both parties or neither: then its user decides. */
export function ublYonBelirle(
  { satici, alici }: Pick<UblFatura, 'satici' | 'alici'>,
  companyTaxNo: string | null,
): InvoiceDirection | null {
  const own = companyTaxNo?.replace(/\s/g, '');
  const [sells, buys] = [satici.kimlikNo === own, alici.kimlikNo === own];
  if (!own || sells === buys) return null;
  return sells ? 'satis' : 'alis';
}
