/*
 * Renders a paragraph of a comparison as a run of pieces, with unchanged text plain and added or
 * removed text in its own element and colours. FarkAnahtari explains those colours to the eye,
 * while hidden words tell screen readers the same.
 */
import type { MaddeFarkDto } from '#shared/contracts/mevzuat/metin.ts';

type Parca = MaddeFarkDto['fikralar'][number]['parcalar'][number];

const LOOKS = {
  eklendi: {
    tag: 'ins',
    className: 'rounded-sm bg-success-soft text-success no-underline',
    words: 'eklendi',
  },
  cikarildi: { tag: 'del', className: 'mr-0.5 rounded-sm bg-danger-soft text-danger', words: 'çıkarıldı' },
} as const;

function Piece({ tur, metin }: Parca) {
  // Unchanged pieces leave here, which also narrows tur to the two keys that LOOKS has.
  if (tur === 'ayni') return metin;
  // With the hidden words around it, a removed "20" is read out as "(çıkarıldı: 20)".
  const { tag: Tag, className, words } = LOOKS[tur];
  return (
    <Tag data-fark={tur} className={className}>
      <span className="sr-only">{`(${words}: `}</span>
      {metin}
      <span className="sr-only">)</span>
    </Tag>
  );
}

/** One paragraph with what was taken out of it and put into it. */
export const FarkMetni = ({ parcalar }: { parcalar: readonly Parca[] }) =>
  parcalar.map((parca, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text never change places
    <Piece key={index} {...parca} />
  ));

export const FarkAnahtari = () => (
  <p className="flex flex-wrap gap-3 text-muted text-xs">
    <span className="rounded-sm bg-success-soft px-1 text-success">Eklenen söz</span>
    <span className="rounded-sm bg-danger-soft px-1 text-danger line-through">Çıkarılan söz</span>
  </p>
);
