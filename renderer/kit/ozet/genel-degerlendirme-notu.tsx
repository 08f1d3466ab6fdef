import { type DegerlendirmeIstegi, useOzetKaydi, useOzetZorunluMu } from './ozet-kaydi.ts';
import { OzetSeridi } from './ozet-seridi.tsx';
import { useDegerlendirme } from './use-degerlendirme.ts';

const FRESH_MS = 30_000;

/** A report's general evaluation on its screen: in the strip of the header where there is one, else here. */
export function GenelDegerlendirmeNotu({
  code,
  params,
  enabled = true,
  className,
}: DegerlendirmeIstegi & { className?: string }) {
  const inHeader = useOzetZorunluMu();
  useOzetKaydi(inHeader ? { degerlendirme: { code, params, enabled } } : null);
  const { girdi } = useDegerlendirme({ code, params, enabled: enabled && !inHeader }, FRESH_MS);
  return girdi && <OzetSeridi girdi={girdi} className={className} />;
}
