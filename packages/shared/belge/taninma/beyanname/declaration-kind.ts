import { readPaper, type TitledDeclaration } from '../../vergi/paper.ts';
import type { TextLine } from './text-lines.ts';

/** The tax of a return by its title; none for what is no return. */
export function beyannameTuruTani(lines: readonly TextLine[]): TitledDeclaration | null {
  const { kind, tax } = readPaper(lines);
  return kind === 'beyanname' ? tax : null;
}
