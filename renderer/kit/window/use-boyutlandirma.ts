import { type KeyboardEvent, type PointerEvent, useState, useSyncExternalStore } from 'react';
import { type Boyut, boyutlandirmaAcikMi, boyutSinirla, klavyeBoyutu, saklananBoyut } from './boyut.ts';

const storageKey = (boyutAnahtari: string) => `zv.pencere.boyut.${boyutAnahtari}`;

/** The storage may be full or out of reach; a size then lasts as long as its window. */
function attempt<T>(step: () => T): T | null {
  try {
    return step();
  } catch {
    return null;
  }
}

const watchViewport = (onChange: () => void) => {
  window.addEventListener('resize', onChange);
  return () => window.removeEventListener('resize', onChange);
};

function useViewport(): Boyut {
  const genislik = useSyncExternalStore(watchViewport, () => window.innerWidth);
  const yukseklik = useSyncExternalStore(watchViewport, () => window.innerHeight);
  return { genislik, yukseklik };
}

/** The size of the window's box, whose child the handle is. */
function boxSize({ parentElement: box }: HTMLElement): Boyut | null {
  return box && { genislik: box.offsetWidth, yukseklik: box.offsetHeight };
}

export interface Boyutlandirma {
  /** Resizing is offered. */
  acik: boolean;
  /** null while the window keeps its natural size. */
  gosterilen: Boyut | null;
  /** Both are for the handle. */
  surukle(event: PointerEvent<HTMLElement>): void;
  klavye(event: KeyboardEvent<HTMLElement>): void;
  sifirla(): void;
}

/** Lets the user resize a window and remembers the size for its kind. A window without a key keeps its own. */
export function useBoyutlandirma(open: boolean, boyutAnahtari: string | undefined): Boyutlandirma {
  const viewport = useViewport();
  const opened = open ? boyutAnahtari : undefined;
  const [chosen, setChosen] = useState<{ opened?: string; size: Boyut | null }>({ size: null });
  if (chosen.opened !== opened) {
    const stored = opened ? attempt(() => localStorage.getItem(storageKey(opened))) : null;
    setChosen({ opened, size: saklananBoyut(stored) });
  }

  const acik = boyutAnahtari !== undefined && boyutlandirmaAcikMi(viewport.genislik);
  const gosterilen = acik && chosen.size ? boyutSinirla(chosen.size, viewport) : null;
  const apply = (size: Boyut | null) => setChosen({ opened, size });
  const store = (size: Boyut) => {
    if (opened) attempt(() => localStorage.setItem(storageKey(opened), JSON.stringify(size)));
  };

  return {
    acik,
    gosterilen,
    surukle(event) {
      const handle = event.currentTarget;
      const start = boxSize(handle);
      if (!start) return;
      event.preventDefault();
      handle.focus();
      handle.setPointerCapture(event.pointerId);
      let last: Boyut | null = null;
      const move = ({ clientX, clientY }: globalThis.PointerEvent) => {
        // The window stays centred, so both of its edges move.
        const genislik = start.genislik + 2 * (clientX - event.clientX);
        const yukseklik = start.yukseklik + 2 * (clientY - event.clientY);
        last = boyutSinirla({ genislik, yukseklik }, viewport);
        apply(last);
      };
      const release = () => {
        dragging.abort();
        if (last) store(last);
      };
      const dragging = new AbortController();
      const { signal } = dragging;
      handle.addEventListener('pointermove', move, { signal });
      handle.addEventListener('pointerup', release, { signal });
      handle.addEventListener('pointercancel', release, { signal });
    },
    klavye(event) {
      const current = gosterilen ?? boxSize(event.currentTarget);
      const next = current && klavyeBoyutu(current, event.key, viewport);
      if (!next) return;
      event.preventDefault();
      apply(next);
      store(next);
    },
    sifirla() {
      apply(null);
      if (opened) attempt(() => localStorage.removeItem(storageKey(opened)));
    },
  };
}
