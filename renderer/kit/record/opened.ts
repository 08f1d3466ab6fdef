import { createElement, Fragment, type ReactNode, useState } from 'react';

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
  const hide = () => setOpened((last) => last && { ...last, open: false });
  return {
    opened,
    show: (item: Item) => setOpened({ item, open: true, key: ++openings }),
    hide,
    /** Draws the drawer or dialog of what was last shown. */
    draw: (body: (item: Item, frame: { open: boolean; onOpenChange(): void }) => ReactNode) =>
      opened &&
      createElement(
        Fragment,
        { key: opened.key },
        body(opened.item, { open: opened.open, onOpenChange: hide }),
      ),
  };
}
