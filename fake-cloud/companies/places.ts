import type { Place } from '#shared/backend-api/calendar'

const place = (name: string, address: string, lat: number, lng: number): Place => ({
  name,
  address,
  lat,
  lng,
  coord_type: 'wgs84',
})

export const TIDE_MILL = place('Tide mill', 'Sluice Lane 3, Old Harbour', 51.6504, 3.9186)

const PLACES: readonly Place[] = [
  TIDE_MILL,
  place('Harbour office', 'North Quay 1, Old Harbour', 51.6481, 3.9127),
  place('Ferry terminal', 'North Quay 14, Old Harbour', 51.6468, 3.9095),
  place('Town library', 'Market Square 8', 51.6512, 3.9221),
  place('Swimming hall', 'Dyke Road 40', 51.6555, 3.9302),
  { name: '湖畔茶馆', address: '杭州市西湖区龙井路 1 号', lat: 30.2489, lng: 120.1292, coord_type: 'gcj02' },
]

export function findPlaces(keyword: string): Place[] {
  const word = keyword.trim().toLowerCase()
  return word === '' ? [] : PLACES.filter(({ name, address }) => `${name} ${address}`.toLowerCase().includes(word))
}
