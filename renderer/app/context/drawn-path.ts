import { useMatches } from '@tanstack/react-router';

/** The path of the screen that is drawn; while another one loads, the address is ahead of it. */
export const useDrawnPath = (): string => useMatches({ select: ([, screen]) => screen?.pathname ?? '' });
