import { useLayoutEffect, useRef } from 'react';
import type { KartDto } from '#shared/contracts/mevzuat/kart.ts';
import { FarkMetni } from '../kit/fark-metni.tsx';

/** An article with what a change took out of it and put into it. */
export function KartFarki({ fark }: { fark: KartDto['fark'] }) {
  const text = useRef<HTMLParagraphElement>(null);
  // Articles are long: the first change comes into sight within the box that holds the text.
  useLayoutEffect(() => {
    const first = text.current?.querySelector<HTMLElement>('[data-fark]');
    const box = text.current?.parentElement;
    if (first && box) box.scrollTop = Math.max(0, first.offsetTop - box.clientHeight / 3);
  }, []);
  if (!fark.length) return <p className="text-muted text-sm">Karşılaştırılacak metin yok.</p>;
  return (
    <p ref={text} data-testid="mevzuat-kart-fark-metin" className="whitespace-pre-line text-sm">
      <FarkMetni parcalar={fark.map(({ kind, text: metin }) => ({ tur: kind, metin }))} />
    </p>
  );
}
