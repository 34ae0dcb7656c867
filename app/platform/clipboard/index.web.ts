/*
 * Writes text with the browser's asynchronous clipboard, whose promise rejects when writing is
 * refused.
 */
import {door} from '../backing';

export const clipboard = door('clipboard', {
  setText: async (text) => navigator.clipboard.writeText(text),
});
