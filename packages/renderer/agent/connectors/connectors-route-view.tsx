import { connectorsIntro } from '#renderer/messages/connectors'
import { sidebarConnectors } from '#renderer/messages/sidebar'
import { CataloguePage } from '../catalogue/catalogue-page'
import { ConnectorsPage } from './connectors-page'

export function ConnectorsRouteView() {
  return (
    <CataloguePage title={sidebarConnectors()} intro={connectorsIntro()}>
      <ConnectorsPage />
    </CataloguePage>
  )
}
