import { type EskiOzet, eskiOzettenGirdi } from './eski-ozet.ts';
import { useOzetKaydi, useOzetZorunluMu } from './ozet-kaydi.ts';
import { OzetSeridi, OzetYukleniyor } from './ozet-seridi.tsx';

interface Props {
  eski: EskiOzet;
  /** With `kimlik` the marks by which the summary is found. */
  onek: string;
  kimlik: string;
}

/** A screen's summary: in the strip of its header where there is one, else here. */
export function EskiOzetBloku({ eski, onek, kimlik }: Props) {
  const inHeader = useOzetZorunluMu();
  const girdi = eski.headline === undefined ? null : eskiOzettenGirdi(eski, onek, kimlik);
  const kaynak = girdi ? { girdi } : { yukleniyor: true as const };
  useOzetKaydi(inHeader ? kaynak : null);
  if (inHeader) return null;
  return girdi ? <OzetSeridi girdi={girdi} /> : <OzetYukleniyor />;
}
