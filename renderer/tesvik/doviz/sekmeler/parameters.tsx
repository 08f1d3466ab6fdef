import { MissingParameters } from '#kit/figures/parameter-uses.tsx';
import type { DdParametreDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';

/** The values of the instruction that the file needs and nobody has entered yet. */
export const AwaitedParameters = ({ parameters }: { parameters: readonly DdParametreDurumu[] }) => (
  <MissingParameters
    missing={parameters
      .filter(({ needed, durum }) => needed && durum === 'yok')
      .map(({ code, ad, nasilGirilir }) => ({ code, note: `${ad}. ${nasilGirilir}` }))}
  />
);
