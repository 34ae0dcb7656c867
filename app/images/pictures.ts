// Drawn for this app: bodies in ink, cords in #A29DAE, round ends, light in white. Gradients need ids of their own,
// since a browser keeps all pictures of a page in one document.

/** Pictures as SVG. Names ending in "-bg" are grounds, stretched over the window. */
export const pictures = {
  'add-area': `<svg viewBox="0 0 240 200">
    <rect x="34" y="18" width="172" height="140" rx="14" fill="#fff"/>
    <path d="M34 46V32a14 14 0 0 1 14-14h144a14 14 0 0 1 14 14v14z" fill="#212121"/>
    <circle cx="50" cy="32" r="4" fill="#fff"/><circle cx="64" cy="32" r="4" fill="#fff"/><path d="M82 32h106" stroke="#fff" stroke-width="6" stroke-linecap="round"/>
    <path d="M112 142H68a6 6 0 0 1-6-6V72a6 6 0 0 1 6-6h104a6 6 0 0 1 6 6v64a6 6 0 0 1-6 6h-36M62 104h26M112 104h66M112 66v16M112 104v12" fill="none" stroke="#212121" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/>
    <path d="M120 158v26" stroke="#A29DAE" stroke-width="10"/><path d="M86 188h68" stroke="#A29DAE" stroke-width="8" stroke-linecap="round"/>
    </svg>`,
  'add-group': `<svg viewBox="0 0 240 200">
    <path d="M46 96h36l26 96H20zM158 96h36l26 96h-88zM102 66h36l34 126H68z" fill="#fff"/>
    <path d="M24 12h192" stroke="#D3D0DB" stroke-width="5" stroke-linecap="round"/>
    <path d="M64 12v62M176 12v62M120 12v32" stroke="#A29DAE" stroke-width="5"/>
    <path d="M64 72a22 22 0 0 1 22 22 4 4 0 0 1-4 4H46a4 4 0 0 1-4-4 22 22 0 0 1 22-22zM176 72a22 22 0 0 1 22 22 4 4 0 0 1-4 4h-36a4 4 0 0 1-4-4 22 22 0 0 1 22-22zM120 42a22 22 0 0 1 22 22 4 4 0 0 1-4 4h-36a4 4 0 0 1-4-4 22 22 0 0 1 22-22z" fill="#212121"/>
    </svg>`,
  area: `<svg viewBox="0 0 48 48"><rect x="8" y="8" width="32" height="32" rx="3" fill="#fff"/><path d="M21 40H10.5A2.5 2.5 0 0 1 8 37.5v-27A2.5 2.5 0 0 1 10.5 8h27A2.5 2.5 0 0 1 40 10.5v27a2.5 2.5 0 0 1-2.5 2.5H30M8 24h8M24 24h16M24 8v7M24 24v5" fill="none" stroke="#212121" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/></svg>`,
  bluetooth: `<svg viewBox="0 0 100 196">
    <path d="M50 0v94" stroke="#A29DAE" stroke-width="4"/>
    <circle cx="50" cy="144" r="46" fill="none" stroke="#212121" stroke-width="6"/>
    <path d="M34 128l32 32-16 15v-62l16 15-32 32" fill="none" stroke="#212121" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/>
    </svg>`,
  // A lamp on a bus in two layers: the second one is as strong as its light.
  'bus-lamp': `<svg viewBox="0 0 96 84"><path d="M48 0v18" stroke="#A29DAE" stroke-width="3"/><ellipse cx="48" cy="41" rx="11" ry="7" fill="#fff" fill-opacity=".15"/><path d="M48 15a22 22 0 0 1 22 22.5 3 3 0 0 1-3 3H29a3 3 0 0 1-3-3A22 22 0 0 1 48 15z" fill="#212121"/></svg>`,
  'bus-lamp-light': `<svg viewBox="0 0 96 84">
    <defs><radialGradient id="lamp-glow"><stop offset="0" stop-color="#fff"/><stop offset=".35" stop-color="#fff" stop-opacity=".55"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient></defs>
    <circle cx="48" cy="44" r="40" fill="url(#lamp-glow)"/>
    <path d="M37 40.5a11 7.5 0 0 0 22 0z" fill="#fff"/>
    </svg>`,
  'device-gateway': `<svg viewBox="0 0 48 48"><path d="M14 26V11M34 26V11" stroke="#A29DAE" stroke-width="3" stroke-linecap="round"/><path d="M19.5 14.5a6.5 6.5 0 0 1 9 0" fill="none" stroke="#A29DAE" stroke-width="3" stroke-linecap="round"/><rect x="6" y="22" width="36" height="18" rx="6" fill="#212121"/><circle cx="15" cy="31" r="2.5" fill="#fff"/><circle cx="24" cy="31" r="2.5" fill="#fff"/><circle cx="33" cy="31" r="2.5" fill="#fff"/></svg>`,
  'device-node': `<svg viewBox="0 0 48 48"><path d="M4 31v-3a4 4 0 0 1 4-4h32a4 4 0 0 1 4 4v3" fill="none" stroke="#A29DAE" stroke-width="3" stroke-linecap="round"/><rect x="11" y="14" width="26" height="20" rx="6" fill="#212121"/><circle cx="19" cy="24" r="2.5" fill="#fff"/><path d="M26 24h4" stroke="#fff" stroke-width="3" stroke-linecap="round"/></svg>`,
  group: `<svg viewBox="0 0 48 48"><path d="M7 27h12l4 15H3zM29 27h12l4 15H25zM17 17h14l3.5 11h-21z" fill="#fff"/><path d="M13 5v14M35 5v14M24 5v5" stroke="#A29DAE" stroke-width="2.5" stroke-linecap="round"/><path d="M24 8a7.5 7.5 0 0 1 7.5 8.5H16.5A7.5 7.5 0 0 1 24 8zM13 18a7.5 7.5 0 0 1 7.5 8.5H5.5A7.5 7.5 0 0 1 13 18zM35 18a7.5 7.5 0 0 1 7.5 8.5H27.5A7.5 7.5 0 0 1 35 18z" fill="#212121"/></svg>`,
  'home-bg': `<svg viewBox="0 0 412 915" preserveAspectRatio="none"><path d="M0 0h412v915H0z" fill="#E9E7EE"/></svg>`,
  'home-bg_v2': `<svg viewBox="0 0 412 915" preserveAspectRatio="none">
    <defs><linearGradient id="home-light" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff"/><stop offset="1" stop-color="#E9E7EE"/></linearGradient></defs>
    <path d="M0 0h412v915H0z" fill="#E9E7EE"/>
    <path d="M0 0h150l200 300H0z" fill="url(#home-light)"/>
    </svg>`,
  light: `<svg viewBox="0 0 48 48"><path d="M13 25h22l7 17H6z" fill="#fff"/><path d="M24 5v8" stroke="#212121" stroke-width="3" stroke-linecap="round"/><path d="M24 11a13 13 0 0 1 13 13.5a1.5 1.5 0 0 1-1.5 1.5h-23a1.5 1.5 0 0 1-1.5-1.5A13 13 0 0 1 24 11z" fill="#212121"/></svg>`,
  'login-bg': `<svg viewBox="0 0 412 915" preserveAspectRatio="none">
    <defs><linearGradient id="login-light" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#fff"/><stop offset=".35" stop-color="#fff"/><stop offset="1" stop-color="#ECEAF0"/></linearGradient></defs>
    <path d="M0 0h412v915H0z" fill="#E6E4EC"/>
    <path d="M179 192h54l179 108v615H0V300z" fill="url(#login-light)"/>
    </svg>`,
  logo: `<svg viewBox="0 0 220 124">
    <path d="M110 2v20" stroke="#212121" stroke-width="4.5" stroke-linecap="round"/>
    <path d="M110 18a28 28 0 0 1 28 28.5 3.5 3.5 0 0 1-3.5 3.5h-49a3.5 3.5 0 0 1-3.5-3.5A28 28 0 0 1 110 18z" fill="#212121"/>
    <g fill="none" stroke="#212121" stroke-width="5" stroke-linecap="round" stroke-linejoin="round">
    <path d="M20 83l12 33 12-33"/><circle cx="61" cy="105" r="11"/><path d="M83 116V94M83 105a11 11 0 0 1 9-11"/><path d="M99 105h22a11 11 0 1 0-3.5 8"/><path d="M132 116V94M132 105a10 10 0 0 1 20 0v11"/><path d="M164 85v24a7 7 0 0 0 7 7M158 94h12"/><circle cx="189" cy="105" r="11"/><path d="M200 94v22"/></g>
    </svg>`,
  'man-add-light': `<svg viewBox="0 0 240 200">
    <path d="M24 12h192M24 191h192" stroke="#D3D0DB" stroke-width="5" stroke-linecap="round"/>
    <g transform="translate(-14 0)"><path d="M140 62h52l24 127H116z" fill="#fff"/>
    <path d="M166 12v22" stroke="#A29DAE" stroke-width="5"/>
    <path d="M74 189l12-97M130 189l-12-97M80 142h44M77 166h50M83 117h38" stroke="#A29DAE" stroke-width="5" stroke-linecap="round" fill="none"/>
    <path d="M166 30a29 29 0 0 1 29 29 4 4 0 0 1-4 4h-50a4 4 0 0 1-4-4 29 29 0 0 1 29-29z" fill="#212121"/>
    <path d="M104 67v32" stroke="#212121" stroke-width="22" stroke-linecap="round"/>
    <path d="M98 104l-6 30M110 104l10 13-6 17" stroke="#212121" stroke-width="11" stroke-linecap="round" stroke-linejoin="round" fill="none"/>
    <path d="M107 64l20 2 14-14" stroke="#212121" stroke-width="8.5" stroke-linecap="round" stroke-linejoin="round" fill="none"/>
    <path d="M100 66l-14 18 3 18" stroke="#212121" stroke-width="8.5" stroke-linecap="round" stroke-linejoin="round" fill="none"/>
    <circle cx="105" cy="40" r="12.5" fill="#212121"/>
    </g></svg>`,
  'man-add-mesh': `<svg viewBox="0 0 240 200">
    <path d="M24 191h192" stroke="#D3D0DB" stroke-width="5" stroke-linecap="round"/>
    <g transform="translate(-17 0)"><path d="M142 82l28-50 42 26-14 58-56-34zM170 32l28 84M142 82l70-24" stroke="#A29DAE" stroke-width="4.5" fill="none" stroke-linejoin="round"/>
    <circle cx="170" cy="32" r="13" fill="#212121"/><circle cx="212" cy="58" r="13" fill="#212121"/><circle cx="198" cy="116" r="13" fill="#212121"/>
    <circle cx="142" cy="82" r="15.5" fill="#fff" stroke="#212121" stroke-width="5"/><path d="M142 75v14M135 82h14" stroke="#212121" stroke-width="4.5" stroke-linecap="round"/>
    <path d="M80 92v36" stroke="#212121" stroke-width="23" stroke-linecap="round"/>
    <path d="M74 134l-5 26-7 26M86 134l8 26 2 26" stroke="#212121" stroke-width="11.5" stroke-linecap="round" stroke-linejoin="round" fill="none"/>
    <path d="M84 89l22 8 18-10" stroke="#212121" stroke-width="9" stroke-linecap="round" stroke-linejoin="round" fill="none"/>
    <path d="M76 91l-14 20 8 18" stroke="#212121" stroke-width="9" stroke-linecap="round" stroke-linejoin="round" fill="none"/>
    <circle cx="82" cy="63.5" r="13" fill="#212121"/>
    </g></svg>`,
  'nfc-tip': `<svg viewBox="0 0 240 200">
    <path d="M24 12h192" stroke="#D3D0DB" stroke-width="5" stroke-linecap="round"/>
    <path d="M40 14v32a12 12 0 0 0 12 12h136a12 12 0 0 0 12-12V14" fill="none" stroke="#A29DAE" stroke-width="5"/>
    <rect x="78" y="34" width="84" height="48" rx="14" fill="#212121"/><circle cx="103" cy="58" r="5" fill="#fff"/><path d="M121 58h16" stroke="#fff" stroke-width="6" stroke-linecap="round"/>
    <path d="M99 98a30 30 0 0 1 42 0M108 107a17 17 0 0 1 24 0" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round"/>
    <path d="M176 198l-8-30-20-14" fill="none" stroke="#212121" stroke-width="12" stroke-linecap="round" stroke-linejoin="round"/>
    <rect x="93" y="116" width="54" height="82" rx="11" fill="#212121"/><rect x="100" y="126" width="40" height="60" rx="4" fill="#fff"/>
    <path d="M146 148h-7M146 162h-7" stroke="#212121" stroke-width="9" stroke-linecap="round"/>
    </svg>`,
  'no-answer': `<svg viewBox="0 0 240 200">
    <path d="M24 12h192M24 191h192" stroke="#D3D0DB" stroke-width="5" stroke-linecap="round"/>
    <path d="M120 12v36" stroke="#A29DAE" stroke-width="5"/>
    <path d="M113 70v17M127 70v17" stroke="#212121" stroke-width="5" stroke-linecap="round"/>
    <path d="M120 44a15 15 0 0 1 15 15v10a5 5 0 0 1-5 5h-20a5 5 0 0 1-5-5V59a15 15 0 0 1 15-15z" fill="#212121"/>
    <path d="M106 134v-16a5 5 0 0 1 5-5h18a5 5 0 0 1 5 5v16z" fill="#212121"/><path d="M113 113v7M127 113v7" stroke="#E9E7EE" stroke-width="5" stroke-linecap="round"/>
    <path d="M120 133a53 53 0 0 1 53 50 3 3 0 0 1-3 3H70a3 3 0 0 1-3-3 53 53 0 0 1 53-50z" fill="none" stroke="#212121" stroke-width="6" stroke-linejoin="round"/>
    </svg>`,
  'orvik-bg': `<svg viewBox="0 0 412 915" preserveAspectRatio="none">
    <defs><linearGradient id="orvik-light" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#20293B"/><stop offset="1" stop-color="#05050d"/></linearGradient></defs>
    <path d="M0 0h412v915H0z" fill="#05050d"/>
    <path d="M0 0h150l200 300H0z" fill="url(#orvik-light)"/>
    </svg>`,
  'orvik-logo': `<svg viewBox="0 0 140 50">
    <path d="M16 3v9" stroke="#fff" stroke-width="2.5" stroke-linecap="round"/>
    <path d="M16 11a13 13 0 0 1 13 13.2 1.8 1.8 0 0 1-1.8 1.8H4.8A1.8 1.8 0 0 1 3 24.2A13 13 0 0 1 16 11z" fill="#fff"/>
    <g fill="none" stroke="#fff" stroke-width="3.5" stroke-linecap="round" stroke-linejoin="round">
    <circle cx="48" cy="32" r="11"/><path d="M69 43V28M69 36a8 8 0 0 1 7-8"/><path d="M83 28l6 15 6-15"/><path d="M103 43V28M103 21v.1"/><path d="M112 19v24M124 28l-12 8.5M115.5 34l9 9"/></g>
    </svg>`,
  'peer-start': `<svg viewBox="0 0 412 915" preserveAspectRatio="xMidYMid slice">
    <defs><radialGradient id="start-glow" cx="206" cy="352" r="330" gradientUnits="userSpaceOnUse"><stop offset="0" stop-color="#CFE2FF" stop-opacity=".5"/><stop offset=".35" stop-color="#83B5F7" stop-opacity=".2"/><stop offset="1" stop-color="#83B5F7" stop-opacity="0"/></radialGradient></defs>
    <path d="M0 0h412v915H0z" fill="#05050D"/>
    <path d="M164 352h84l190 563H-26z" fill="url(#start-glow)"/>
    <circle cx="206" cy="352" r="330" fill="url(#start-glow)"/>
    <path d="M206 0v292" stroke="#5B6377" stroke-width="5"/>
    <ellipse cx="206" cy="352" rx="30" ry="17" fill="#fff"/>
    <path d="M206 286a62 62 0 0 1 62 62.5 6 6 0 0 1-6 6H150a6 6 0 0 1-6-6A62 62 0 0 1 206 286z" fill="#8E97AD"/>
    </svg>`,
  'switch-off': `<svg viewBox="0 0 56 32"><rect x="1" y="1" width="54" height="30" rx="15" fill="#fff" stroke="#827D8D" stroke-width="2"/><circle cx="16" cy="16" r="9" fill="#fff" stroke="#827D8D" stroke-width="2.5"/></svg>`,
  'switch-on': `<svg viewBox="0 0 56 32"><rect width="56" height="32" rx="16" fill="#212121"/><circle cx="40" cy="16" r="11" fill="#35C759"/><path d="M40 11.5v9" stroke="#212121" stroke-width="2.5" stroke-linecap="round"/></svg>`,
};

export type PictureName = keyof typeof pictures;
