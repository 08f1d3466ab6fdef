import type { ReactNode } from 'react';
import { TextField, type TextProps } from './controlled-fields.tsx';

export { CheckField as OnayAlani } from './controlled-fields.tsx';
export { DateField as TarihAlani } from './typed-fields.tsx';

/** A number as people type it. */
export const SayisalGiris = (field: Omit<TextProps, 'type' | 'numeric' | 'maxLength'>) => (
  <TextField numeric {...field} />
);

interface GroupProps {
  baslik: string;
  aciklama?: string;
  /** The fields. */
  children: ReactNode;
}

/** Fields that belong together, below others of the same form. */
export function FormBolumu({ baslik, aciklama, children }: GroupProps) {
  return (
    <fieldset
      aria-label={baslik}
      className="grid min-w-0 gap-4 [&:not(:first-of-type)]:border-t [&:not(:first-of-type)]:pt-4"
    >
      <div>
        <h3 className="font-semibold">{baslik}</h3>
        {aciklama && <p className="text-muted text-xs">{aciklama}</p>}
      </div>
      {children}
    </fieldset>
  );
}
