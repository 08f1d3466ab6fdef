import { isValidElement, type PropsWithChildren, type ReactNode } from 'react';
import { toTurkishLower } from '#shared/text/folding.ts';

const textOf = (node: ReactNode): string =>
  Array.isArray(node)
    ? node.map(textOf).join('')
    : isValidElement<PropsWithChildren>(node)
      ? textOf(node.props.children)
      : typeof node === 'string' || typeof node === 'number'
        ? String(node)
        : '';

/**
 * What a menu compares with the letters typed into it. It lowers both as English does, which makes "Işık" start with
 * an "i" and "İstanbul" with none; a text that is already lowered stays as it is.
 */
export const typedText = (children: ReactNode, textValue?: string): string | undefined =>
  toTurkishLower(textValue ?? textOf(children)).trim() || undefined;
