import { Stepper } from '#kit/steps/stepper.tsx';

export const BELGE_ADIMLARI = ['Dosya', 'Tür', 'Yükleme'] as const;

/** Where the user is between picking a document and having it loaded. */
export function AdimSeridi({ etkin }: { etkin: number }) {
  return <Stepper steps={BELGE_ADIMLARI} current={etkin} label="Yükleme adımları" />;
}
