import { createContext } from 'react';
import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';

/** The menu's names that lead to the open screen: its group, its section and its own, each once. */
export const ScreenTrailContext = createContext<readonly string[]>([]);

/** What the open screen takes: a file made of its tables takes the same. */
export const ScreenRightsContext = createContext<{ module?: ModuleId; permission?: Permission }>({});

/** The heading of the card or window around. */
export const HeadingContext = createContext<string | undefined>(undefined);
