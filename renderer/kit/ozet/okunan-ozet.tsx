import { EskiOzetBloku } from './eski-ozet-bloku.tsx';

interface Props {
  query: {
    data?: { headline: string; attention: readonly string[]; next: readonly string[] } | undefined;
    isError: boolean;
  };
  /** With `kimlik` the marks by which the summary is found. */
  onek: string;
  kimlik: string;
}

/** The summary that comes with a screen's records. When they can't be read, their section says why. */
export function OkunanOzet({ query: { data, isError }, onek, kimlik }: Props) {
  if (isError) return null;
  const { headline, attention = [], next = [] } = data ?? {};
  return <EskiOzetBloku eski={{ headline, attention, next }} onek={onek} kimlik={kimlik} />;
}
