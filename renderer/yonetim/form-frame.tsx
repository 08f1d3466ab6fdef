import type { ComponentProps } from 'react';
import { FormDrawer } from '#kit/form/form-drawer.tsx';
import { PencereFormKabugu } from '#kit/window/pencere-form-kabugu.tsx';

type Props = ComponentProps<typeof FormDrawer> & {
  /** Fills a window that is there already, with a title and buttons of its own. */
  embedded?: boolean;
};

/** A record's form in a drawer of its own or in a window. */
export function FormFrame({ embedded = false, open, title, width, ...form }: Props) {
  return embedded ? <PencereFormKabugu {...form} /> : <FormDrawer {...{ open, title, width }} {...form} />;
}
