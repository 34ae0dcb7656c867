export {BrowserRefreshControl as RefreshControl} from './BrowserRefreshControl';
