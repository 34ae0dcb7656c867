// What a deployment supplies. The values stand in the environment of the build; the bundler puts them in place of the
// expressions below, so each must stay written out as `process.env.EXPO_PUBLIC_…`. Whatever is set here can be read out
// of the finished app. Without a value a secret is empty and what needs it says so; addresses without a value use the
// reserved domain "example", which nobody serves.

const list = (text: string | undefined) =>
  (text ?? '')
    .split(',')
    .map((entry) => entry.trim())
    .filter(Boolean);

export const settings = {
  // Servers. Addresses have a scheme and no slash at the end.
  /** cloud server of a new installation */
  serverAddress: process.env.EXPO_PUBLIC_SERVER_ADDRESS || 'https://cloud.vorenta.example',
  /** offered for choice beside it */
  otherServerAddress: process.env.EXPO_PUBLIC_OTHER_SERVER_ADDRESS || 'https://cloud2.vorenta.example',
  testServerAddress: process.env.EXPO_PUBLIC_TEST_SERVER_ADDRESS || 'https://test.vorenta.example',
  /** a ".local" name that stands for whichever server is found in the phone's own network */
  localServerAddress: process.env.EXPO_PUBLIC_LOCAL_SERVER_ADDRESS || 'http://vorenta-server.local',
  /** an address of earlier versions, replaced by `serverAddress` in stored data; empty: nothing to replace */
  legacyServerAddress: process.env.EXPO_PUBLIC_LEGACY_SERVER_ADDRESS || '',
  licenseAddress: process.env.EXPO_PUBLIC_LICENSE_ADDRESS || 'https://www.vorenta.example/user-agreement',
  /** shown on the start page of the peer-to-peer editions */
  makerWebAddress: process.env.EXPO_PUBLIC_MAKER_WEB_ADDRESS || 'www.vorenta.example',
  /** asked to learn whether the phone reaches the internet */
  netTestAddress: process.env.EXPO_PUBLIC_NET_TEST_ADDRESS || 'https://www.vorenta.example',

  // Mesh keys
  /** network that devices are in when they leave the factory; the password has three digits */
  factoryMeshName: process.env.EXPO_PUBLIC_FACTORY_MESH_NAME || 'factory',
  factoryMeshPassword: process.env.EXPO_PUBLIC_FACTORY_MESH_PASSWORD || '000',
  /** application key of new meshes by edition, 16 characters; empty: every mesh gets a random one */
  appKeyOrvik: process.env.EXPO_PUBLIC_APP_KEY_ORVIK || '',
  appKeyHalvane: process.env.EXPO_PUBLIC_APP_KEY_HALVANE || '',
  appKeyVorenta: process.env.EXPO_PUBLIC_APP_KEY_VORENTA || '',
  /** device keys in the placeholder node info of devices that the server knows without one, 32 hex digits */
  defaultDeviceKey: process.env.EXPO_PUBLIC_DEFAULT_DEVICE_KEY || '0'.repeat(32),
  defaultGatewayDeviceKey: process.env.EXPO_PUBLIC_DEFAULT_GATEWAY_DEVICE_KEY || '0'.repeat(32),

  // Firmware images: AES-128-CBC key and initialisation vector, 32 hex digits each
  firmwareKey: process.env.EXPO_PUBLIC_FIRMWARE_KEY || '',
  firmwareIv: process.env.EXPO_PUBLIC_FIRMWARE_IV || '',

  // Raw data of laser lights: the two halves of an AES key in Base64
  laserKey1: process.env.EXPO_PUBLIC_LASER_KEY_1 || '',
  laserKey2: process.env.EXPO_PUBLIC_LASER_KEY_2 || '',

  // Object storage. End points are the web addresses of a region. Whoever has the app has these keys: let them put objects
  // into the buckets of logs and shares, read single ones in that of accounts, list and read firmware, and do nothing else.
  // No list of shares, logs or accounts, and no writing of firmware. Have the storage delete shares after three days, as the
  // page with their code promises.
  ossAccesskeyId: process.env.EXPO_PUBLIC_OSS_ACCESSKEY_ID || '',
  ossAccesskeySecret: process.env.EXPO_PUBLIC_OSS_ACCESSKEY_SECRET || '',
  ossEndPoint: process.env.EXPO_PUBLIC_OSS_END_POINT || 'https://oss.vorenta.example',
  /** the second set, which the running app saves as its base configuration; without a value the first holds */
  ossBaseAccesskeyId: process.env.EXPO_PUBLIC_OSS_BASE_ACCESSKEY_ID || process.env.EXPO_PUBLIC_OSS_ACCESSKEY_ID || '',
  ossBaseAccesskeySecret:
    process.env.EXPO_PUBLIC_OSS_BASE_ACCESSKEY_SECRET || process.env.EXPO_PUBLIC_OSS_ACCESSKEY_SECRET || '',
  ossBaseEndPoint:
    process.env.EXPO_PUBLIC_OSS_BASE_END_POINT ||
    process.env.EXPO_PUBLIC_OSS_END_POINT ||
    'https://oss.vorenta.example',
  /** device and app logs; whoever gets the link of a log must be able to read it */
  ossLogBucket: process.env.EXPO_PUBLIC_OSS_LOG_BUCKET || 'logs',
  ossLogEndPoint: process.env.EXPO_PUBLIC_OSS_LOG_END_POINT || 'https://oss.vorenta.example',
  /** firmware images, and where they lie for servers other than the maker's cloud */
  ossOtaBucket: process.env.EXPO_PUBLIC_OSS_OTA_BUCKET || 'firmware',
  ossOtherOtaBucket: process.env.EXPO_PUBLIC_OSS_OTHER_OTA_BUCKET || 'firmware',
  ossOtherOtaEndPoint: process.env.EXPO_PUBLIC_OSS_OTHER_OTA_END_POINT || 'https://oss2.vorenta.example',
  /** shared mesh settings, and the address under which others read them */
  ossShareBucket: process.env.EXPO_PUBLIC_OSS_SHARE_BUCKET || 'share',
  ossShareAddress: process.env.EXPO_PUBLIC_OSS_SHARE_ADDRESS || 'https://share.oss.vorenta.example',
  /** accounts of the object-storage login */
  ossUsersBucket: process.env.EXPO_PUBLIC_OSS_USERS_BUCKET || 'users',
  /** a region's end point is "https://", the region and this */
  ossRegionSuffix: process.env.EXPO_PUBLIC_OSS_REGION_SUFFIX || '.oss.vorenta.example',

  // Access tokens for the base configuration on the two code hosts
  githubPatCfgRead: process.env.EXPO_PUBLIC_CODE_HOST_TOKEN_1 || '',
  giteePatCfgRead: process.env.EXPO_PUBLIC_CODE_HOST_TOKEN_2 || '',

  // Services that draw a picture from a text
  imagePublicAddress: process.env.EXPO_PUBLIC_IMAGE_PUBLIC_ADDRESS || 'https://images.vorenta.example',
  imageOwnAddress: process.env.EXPO_PUBLIC_IMAGE_OWN_ADDRESS || 'http://images-own.vorenta.example:8888',
  imageFastAddress: process.env.EXPO_PUBLIC_IMAGE_FAST_ADDRESS || 'https://images-fast.vorenta.example',
  imageFastToken: process.env.EXPO_PUBLIC_IMAGE_FAST_TOKEN || '',
  imageDemoAddress: process.env.EXPO_PUBLIC_IMAGE_DEMO_ADDRESS || 'https://images-demo.vorenta.example',
  /** the text to draw is appended to it */
  imagePromptAddress: process.env.EXPO_PUBLIC_IMAGE_PROMPT_ADDRESS || 'https://images-prompt.vorenta.example/prompt/',
  /** yields no picture */
  imagePlaceholderAddress: process.env.EXPO_PUBLIC_IMAGE_PLACEHOLDER_ADDRESS || 'https://none.vorenta.example/',

  // Panel computer
  /** network debugging port; 0: network debugging stays as it is */
  adbTcpPort: Number(process.env.EXPO_PUBLIC_ADB_TCP_PORT) || 0,
  /** IP addresses that the bridge for lighting-bus frames serves */
  externalTcpDaliAllowedPeers: list(process.env.EXPO_PUBLIC_DALI_ALLOWED_PEERS),

  // Peer-to-peer backend: peer ids of the fixed relays and of the relay learned first
  relayPeers: list(process.env.EXPO_PUBLIC_RELAY_PEERS),
  autoRelayPeer: process.env.EXPO_PUBLIC_AUTO_RELAY_PEER || '',

  /** short source revision of the build */
  gitSha: process.env.EXPO_PUBLIC_GIT_SHA || '',
};

/** The server addresses that a new installation offers, in the order shown; the last two are the maker's own cloud. */
export const defaultServerAddresses = [
  settings.otherServerAddress,
  settings.localServerAddress,
  settings.serverAddress,
  settings.testServerAddress,
];
