import { useState } from 'react';

interface Opened<Item> {
  item: Item;
  open: boolean;
  /** A key of its own for each opening, so that a form starts afresh. */
  key: number;
}

/** What a drawer or dialog is about. It stays while the drawer slides away. */
export function useOpened<Item>() {
  const [opened, setOpened] = useState<Opened<Item> | null>(null);
  return {
    opened,
    show: (item: Item) => setOpened((last) => ({ item, open: true, key: (last?.key ?? 0) + 1 })),
    hide: () => setOpened((last) => last && { ...last, open: false }),
  };
}
