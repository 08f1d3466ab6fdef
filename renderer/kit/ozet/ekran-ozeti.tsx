import { type OzetKaynagi, useKayitliOzet, useSeritVar } from './ozet-kaydi.ts';
import { OzetSeridi, OzetYukleniyor } from './ozet-seridi.tsx';

/** The strip below a screen's title: the header's own summary, else what a part of the screen has published. */
export function EkranOzeti({ kaynak }: { kaynak?: OzetKaynagi | false }) {
  const kayitli = useKayitliOzet();
  useSeritVar(kaynak !== false);
  const secilen = kaynak ?? kayitli;
  if (!secilen) return null;
  return 'girdi' in secilen ? <OzetSeridi girdi={secilen.girdi} /> : <OzetYukleniyor />;
}
