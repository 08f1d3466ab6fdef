/*
 * Hands the booklet the topic named by `konu` in the address, if any.
 */
import { useSearch } from '@tanstack/react-router';
import { HelpBooklet } from './help-booklet.tsx';

export function HelpScreen() {
  const { konu }: { konu?: unknown } = useSearch({ strict: false });
  return <HelpBooklet topic={typeof konu === 'string' ? konu : undefined} />;
}
