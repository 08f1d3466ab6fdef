import { Fragment, useLayoutEffect, useRef } from 'react';
import type { KartDto } from '#shared/contracts/mevzuat/kart.ts';

type Parca = KartDto['fark'][number];

const LOOKS = {
  eklendi: {
    tag: 'ins',
    className: 'rounded-sm bg-success-soft text-success no-underline',
    words: 'eklendi',
  },
  cikarildi: { tag: 'del', className: 'mr-0.5 rounded-sm bg-danger-soft text-danger', words: 'çıkarıldı' },
} as const;

function Piece({ kind, text }: Parca) {
  if (kind === 'ayni') return text;
  const { tag: Tag, className, words } = LOOKS[kind];
  return (
    <Tag data-fark={kind} className={className}>
      <span className="sr-only">{`(${words}: `}</span>
      {text}
      <span className="sr-only">)</span>
    </Tag>
  );
}

/** An article with what a change took out of it and put into it. */
export function FarkMetni({ fark }: { fark: readonly Parca[] }) {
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
      {fark.map((piece, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text never change places
        <Fragment key={index}>
          <Piece {...piece} />
        </Fragment>
      ))}
    </p>
  );
}
