import type {ReactNode} from 'react';

/** Fills its space with a page of the web, whose scripts run. Only addresses of the web are opened. */
export type WebPage = (props: {url: string}) => ReactNode;
