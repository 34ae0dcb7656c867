/*
 * Shows the page in an iframe; without http or https, src stays unset.
 */
import {createElement} from 'react';
import type {WebPage} from './types';

export const WebPageView: WebPage = ({url}) =>
  createElement('iframe', {
    src: /^https?:/i.test(url) ? url : undefined,
    title: url || 'www',
    style: {flex: 1, border: 0},
  });
