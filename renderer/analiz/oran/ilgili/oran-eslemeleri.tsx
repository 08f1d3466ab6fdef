import type { ReactNode, SyntheticEvent } from 'react';
import type { RatioScope } from '../info-window.tsx';
import { OranAdi } from '../oran-adi.tsx';

type RatioCodes = Readonly<Partial<Record<string, readonly string[]>>>;

/** The ratios that stand beside an indicator of tax inspection. */
export const TAX_RISK_RATIO_CODES: RatioCodes = {
  KARLILIK_GOSTERGESI: ['ROA'],
  FINANSMAN_GIDER_KISITI: ['BORC_OZKAYNAK'],
};

export const COMPLIANCE_RATIO_CODES: RatioCodes = {
  FGK: ['BORC_OZKAYNAK'],
  IHALE_YETERLIK: ['CARI_ORAN', 'OZKAYNAK_ORANI'],
  TECIL_PUANI: ['ASIT_TEST', 'NAKIT_ORANI', 'BORC_AKTIF'],
};

export function IlgiliOranlar({ codes = [], ...scope }: RatioScope & { codes?: readonly string[] }) {
  if (!codes.length) return null;
  return (
    <p data-ilgili-oranlar className="flex flex-wrap gap-x-1 text-muted text-xs">
      {codes.length > 1 ? 'İlgili oranlar:' : 'İlgili oran:'}
      {codes.map((code, index) => (
        <span key={code}>
          <OranAdi code={code} {...scope} />
          {index < codes.length - 1 && ','}
        </span>
      ))}
      <span>(tıklayınca oran bilgisi açılır)</span>
    </p>
  );
}

const keepWithin = (event: SyntheticEvent) => event.stopPropagation();

/** For a link inside a row whose click opens the row. */
export function SatirdanAyir({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps what happens to the link from the row
    <span onClick={keepWithin} onDoubleClick={keepWithin} onKeyDown={keepWithin}>
      {children}
    </span>
  );
}
