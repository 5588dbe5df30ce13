import { expect, test } from 'vitest'
import { buildEventLocationView } from './location-view'

const LINK = 'https://example.com/room'

test.each([
  [{ location: ' ' }, null],
  [{ location: 'Room 4' }, { actionKind: 'copy', targetUrl: null, searchMapUrl: 'maps://?q=Room%204' }],
  [{ location: 'javascript:alert(1) file:///etc/passwd' }, { actionKind: 'copy' }],
  [
    { location: `会议 ${LINK}，三楼` },
    { actionKind: 'url', segments: [{ text: '会议 ' }, { url: LINK }, { text: '，三楼' }] },
  ],
  [{ location: `<a href="${LINK}">Join</a>` }, { segments: [{}, { url: LINK }, { text: '">Join</a>' }] }],
  [
    { location: LINK, locationGeo: { lat: 1, lng: 2 } },
    { actionKind: 'map', segments: [{ text: LINK }] },
  ],
  [{ locationGeo: { lat: 1, lng: 2 } }, { actionKind: 'map', primaryText: '1,2' }],
  [
    { location: 'Quay 1', locationGeo: { address: 'Quay 1' } },
    { secondaryAddress: null, copyText: 'Quay 1' },
  ],
])('the place %j', (event, expected) => {
  const view = buildEventLocationView(event, { isDesktop: true, desktopOs: 'mac', isMainland: false })
  expect({ view }).toMatchObject({ view: expected })
})
