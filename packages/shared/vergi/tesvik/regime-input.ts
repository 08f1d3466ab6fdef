import type { RejimGirdisi } from './regime.ts';

interface Certificate {
  applicationDate: string | null;
  issueDate: string | null;
  revisionDate: string | null;
  completionVisaDate: string | null;
}

/** What the user has added to a certificate for the reduced rate. */
export interface CertificateTerms {
  investmentStartDate: string | null;
  partialOperationDate: string | null;
  fullOperationDate: string | null;
  regimeOverride: 'yeni' | 'eski' | null;
  asgariOverride: 'dusulmez' | 'dusulur' | null;
  overrideReason: string | null;
}

/** What one calculation says of a certificate; it goes before what is stored. */
export interface RegimeOverrides extends Omit<RejimGirdisi, 'gecersizKilma' | 'tamamlamaTarihi'> {
  rejimYeni?: boolean | null;
  rejimAsgari?: boolean | null;
  rejimGerekcesi?: string | null;
}

const flagOf = <Choice extends string>(choice: Choice | null | undefined, yes: Choice) =>
  choice ? choice === yes : null;

/** From which the regime of a certificate is derived. */
export function rejimGirdisi(
  { certificate, terms }: { certificate: Certificate; terms: CertificateTerms | null },
  overrides: RegimeOverrides = {},
): RejimGirdisi {
  const { rejimYeni = null, rejimAsgari = null, rejimGerekcesi } = overrides;
  const yeniRejim = rejimYeni ?? flagOf(terms?.regimeOverride, 'yeni');
  const asgariBelge = rejimAsgari ?? flagOf(terms?.asgariOverride, 'dusulmez');
  // A choice made for this calculation needs a reason of its own.
  const ownChoice = rejimYeni !== null || rejimAsgari !== null;
  const gerekce = (ownChoice ? rejimGerekcesi : terms?.overrideReason) ?? '';
  return {
    basvuruTarihi: overrides.basvuruTarihi ?? certificate.applicationDate,
    belgeTarihi: overrides.belgeTarihi ?? certificate.issueDate,
    revizyonTarihi: overrides.revizyonTarihi ?? certificate.revisionDate,
    yatirimBaslangicTarihi: overrides.yatirimBaslangicTarihi ?? terms?.investmentStartDate ?? null,
    kismiIsletmeTarihi: overrides.kismiIsletmeTarihi ?? terms?.partialOperationDate ?? null,
    tamIsletmeTarihi: overrides.tamIsletmeTarihi ?? terms?.fullOperationDate ?? null,
    tamamlamaTarihi: certificate.completionVisaDate,
    gecersizKilma: yeniRejim === null && asgariBelge === null ? null : { yeniRejim, asgariBelge, gerekce },
  };
}
