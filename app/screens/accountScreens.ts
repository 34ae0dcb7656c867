// Pages about accounts and the app itself, in one script for all. What several scripts have in common would come with
// the first load.

export * as BexaroLoginPlease from './accounts/BexaroLoginPlease';
export * as DravelLoginPlease from './accounts/DravelLoginPlease';
export * as HalvaneLoginPlease from './accounts/HalvaneLoginPlease';
export * as Login from './accounts/Login';
export * as LoginCode from './accounts/LoginCode';
export * as LoginPage from './accounts/LoginPage';
export * as LoginPlease from './accounts/LoginPlease';
export * as LoginResetPasswd from './accounts/LoginResetPasswd';
export * as OrvikLoginPlease from './accounts/OrvikLoginPlease';
export * as Register from './accounts/Register';
export * as Setting from './accounts/Setting';
export * as User from './accounts/User';
export * as UserSetting from './accounts/UserSetting';
export * as UserSettingAddr from './accounts/UserSettingAddr';
export * as UserSettingEmail from './accounts/UserSettingEmail';
export * as UserSettingName from './accounts/UserSettingName';
export * as UserSettingPasswd from './accounts/UserSettingPasswd';
export * as VorentaManage from './accounts/VorentaManage';
export * as VorentaMine from './accounts/VorentaMine';
export * as WebViewLayout from './accounts/WebViewLayout';
export * as About from './general/About';
export * as ConnectDevice from './general/ConnectDevice';
export * as DravelAbout from './general/PeerAbout';
export * as HalvaneAbout from './general/PeerAbout';
export * as VorentaAbout from './general/VorentaAbout';
export * as VorentaDeveloperOptions from './general/VorentaDeveloperOptions';
