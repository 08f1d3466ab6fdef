import { useState } from 'react';

interface Opened<Item> {
  item: Item;
  open: boolean;
  /** Each opening has a key of its own, so that a form starts afresh and never shares one with its neighbours. */
  key: number;
}

let openings = 0;

/** What a drawer or dialog is about. It stays while the drawer slides away. */
export function useOpened<Item>() {
  const [opened, setOpened] = useState<Opened<Item> | null>(null);
  return {
    opened,
    show: (item: Item) => setOpened({ item, open: true, key: ++openings }),
    hide: () => setOpened((last) => last && { ...last, open: false }),
  };
}
