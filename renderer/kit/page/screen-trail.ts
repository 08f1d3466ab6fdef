import { createContext } from 'react';

/** The menu's names that lead to the open screen: its group, its section and its own, each once. */
export const ScreenTrailContext = createContext<readonly string[]>([]);

/** The heading of the card or window around. */
export const HeadingContext = createContext<string | undefined>(undefined);
