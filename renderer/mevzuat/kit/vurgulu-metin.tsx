import type { MetinParcasi } from '#shared/mevzuat/metin/highlight.ts';

interface Props {
  parcalar: readonly MetinParcasi[];
  /** The text goes on before and after the quote. */
  basKesik?: boolean;
  sonKesik?: boolean;
}

/** A quote with the searched words marked. */
export const VurguluMetin = ({ parcalar, basKesik, sonKesik }: Props) => (
  <>
    {basKesik && '… '}
    {parcalar.map(({ metin, vurgu }, index) =>
      vurgu ? (
        // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of a text have nothing but their order
        <mark key={index} className="rounded-sm bg-accent-soft font-medium text-inherit">
          {metin}
        </mark>
      ) : (
        metin
      ),
    )}
    {sonKesik && ' …'}
  </>
);
