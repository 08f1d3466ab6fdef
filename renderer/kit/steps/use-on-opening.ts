import { useEffect, useEffectEvent, useRef } from 'react';

/** Does once what a wizard begins with. */
export function useOnOpening(begin: () => unknown): void {
  const begun = useRef(false);
  const onOpening = useEffectEvent(() => {
    if (begun.current) return;
    begun.current = true;
    void begin();
  });
  useEffect(() => onOpening(), []);
}
