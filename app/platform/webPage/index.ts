/*
 * Shows a page in the native WebView. The whitelist lets only http and https addresses open inside
 * it.
 */
import {createElement} from 'react';
import {WebView} from 'react-native-webview';
import type {WebPage} from './types';

export const WebPageView: WebPage = ({url}) =>
  createElement(WebView, {
    source: {uri: url},
    originWhitelist: ['http://*', 'https://*'],
    domStorageEnabled: true,
    saveFormDataDisabled: true,
    startInLoadingState: true,
    scalesPageToFit: false,
    automaticallyAdjustContentInsets: false,
    decelerationRate: 'normal',
  });
