import { type ClassNameValue, twMerge } from 'tailwind-merge';

/** Joins class names; of two that set the same property, the later one wins. */
export function classes(...names: ClassNameValue[]): string {
  return twMerge(names);
}
