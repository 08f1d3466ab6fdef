import { type ReactNode, useEffect, useState } from 'react';
import { type OzetGirdisi, ozetleriBirlestir } from './ozet-girdisi.ts';
import { type DegerlendirmeIstegi, type OzetKaynagi, useKayitliOzetler, useSeritVar } from './ozet-kaydi.ts';
import { OzetSeridi, OzetYukleniyor } from './ozet-seridi.tsx';
import { useDegerlendirme } from './use-degerlendirme.ts';

export const YUKLEME_ZAMAN_ASIMI_MS = 10_000;
const FRESH_MS = 15_000;

/** The strip below a screen's title: the header's own summary, else what the parts of the screen have published. */
export function EkranOzeti({ kaynak }: { kaynak?: OzetKaynagi | false }) {
  const kayitli = useKayitliOzetler();
  useSeritVar(kaynak !== false);
  const secilen = kaynak ?? kayitli.findLast((one) => 'degerlendirme' in one) ?? kayitli.at(-1);
  if (!secilen) return null;
  if ('girdi' in secilen) return <OzetSeridi girdi={secilen.girdi} />;
  if ('yukleniyor' in secilen) return <Waiting />;
  const ek = kaynak ? undefined : kayitli.findLast((one) => 'girdi' in one)?.girdi;
  return <Evaluation request={secilen.degerlendirme} ek={ek} />;
}

/** `ek` is what the screen says itself: it follows the evaluation, or stands alone where there is none. */
function Evaluation({ request, ek }: { request: DegerlendirmeIstegi; ek?: OzetGirdisi }) {
  const { girdi, waiting } = useDegerlendirme(request, FRESH_MS);
  if (girdi) return <OzetSeridi girdi={ek ? ozetleriBirlestir(girdi, ek) : girdi} />;
  const own = ek && <OzetSeridi girdi={ek} />;
  return waiting ? <Waiting fallback={own} /> : own;
}

/** Holds the strip's place, but not for ever. */
function Waiting({ fallback }: { fallback?: ReactNode }) {
  const [timedOut, setTimedOut] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setTimedOut(true), YUKLEME_ZAMAN_ASIMI_MS);
    return () => clearTimeout(timer);
  }, []);
  return timedOut ? fallback : <OzetYukleniyor />;
}
