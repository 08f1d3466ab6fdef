/*
 * Shows how far a running import has come and offers to stop it. It holds no state: the counts,
 * the step and the stop request come in as props, and a press on the button goes out through
 * onStop.
 */
import { Button } from '#kit/primitives/button.tsx';
import { Progress } from '#kit/primitives/progress.tsx';
import type { Ilerleme } from './apply.ts';

interface Props {
  ilerleme: Ilerleme | null;
  durduruluyor: boolean;
  onStop(): void;
}

export function KlasorIlerlemePaneli({ ilerleme, durduruluyor, onStop }: Props) {
  if (!ilerleme) return null;
  const { tamamlanan, toplam, adim } = ilerleme;
  // The floor of 1 keeps an empty total from giving 0 / 0, so it reads 0%. With 3 of 8 done, 37.5
  // is rounded to 38.
  const yuzde = Math.round((tamamlanan * 100) / Math.max(toplam, 1));
  return (
    <section
      aria-label="Aktarım ilerlemesi"
      data-klasor-ilerleme
      className="grid gap-2 rounded-md border bg-sunken p-3 text-sm"
    >
      <p role="status">{`${tamamlanan} / ${toplam} firma-yıl işlendi (%${yuzde}) — ${adim}.`}</p>
      <Progress aria-label="İşlenen firma-yıllar" value={yuzde} />
      <div className="flex items-center gap-3">
        <Button variant="outline" size="sm" disabled={durduruluyor} onClick={onStop}>
          {durduruluyor ? 'Geçerli firma-yıl bitince duracak…' : 'Durdur'}
        </Button>
        <span className="text-muted text-xs">
          Durdurursanız bitenler korunur; kalanları sonra aynı pencereden ekleyebilirsiniz.
        </span>
      </div>
    </section>
  );
}
