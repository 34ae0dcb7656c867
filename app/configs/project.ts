import {config} from './config';

/** The editions whose lamps sleep between connections and speak the vendor messages of company 0x02E5. */
export const isVorenta = () => config.project === 'TemberVorenta' || config.project === 'tTemberVorenta';
