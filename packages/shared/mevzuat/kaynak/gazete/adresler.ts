/** An issue or one of its items: "…/eskiler/2026/10/20261028-1.htm"; a repeated issue's begin with "20261028M1". */
export const RESMI_GAZETE_SAYFA_DESENI =
  /^https:\/\/www\.resmigazete\.gov\.tr\/eskiler\/\d{4}\/\d{2}\/\d{8}(?:M\d{1,2})?(?:-\d{1,4}){0,2}\.(?:pdf|html?)$/i;

export const gazeteSayfaAdresiGecerliMi = (address: string): boolean =>
  RESMI_GAZETE_SAYFA_DESENI.test(address);

export const pdfAdresiMi = (address: string): boolean => /\.pdf$/i.test(address);

/** A whole issue: "…/eskiler/2026/10/20261028.pdf". */
export const RESMI_GAZETE_PDF_DESENI =
  /^https:\/\/www\.resmigazete\.gov\.tr\/eskiler\/\d{4}\/\d{2}\/\d{8}(?:M\d{1,2})?\.pdf$/i;
