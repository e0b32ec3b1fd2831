import { memo } from 'react';
import { View } from 'react-native';
import { TinySpinner } from '@/ui/buttons/TinySpinner';
import { layout } from '@/ui/layout';
import { useTheme } from '@/ui/theme/useTheme';
import type { OrderCarouselPage } from '../../model/carouselOrder';
import { previewOrderOf, type ServiceChargeSetting } from '../../model/shownOrder';
import { OrderPanel } from './OrderPanel';
import { AT_REST, type PanelActions } from './panelProps';

interface OrderPreviewProps extends ServiceChargeSetting {
  /** Missing until the order's draft has loaded. */
  page: OrderCarouselPage | undefined;
  lockedByAnotherDevice: boolean;
  actions: PanelActions;
}

/** A neighbouring order, to look at while it is swiped in. */
export const OrderPreview = memo(function OrderPreview(props: OrderPreviewProps) {
  const { page, lockedByAnotherDevice, actions, ...serviceCharge } = props;
  const { colors } = useTheme();
  return (
    <View aria-hidden style={[layout.decoration, !page && layout.centered]}>
      {page ? (
        <OrderPanel
          order={previewOrderOf(page, serviceCharge)}
          status={{ ...AT_REST, leaseTrouble: lockedByAnotherDevice ? 'anotherDevice' : null }}
          actions={actions}
        />
      ) : (
        <TinySpinner color={colors.loadingIndicator} />
      )}
    </View>
  );
});
