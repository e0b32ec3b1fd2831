import { Component, type ReactNode } from 'react';
import { showNotices } from '../notices/showNotices';
import { ScreenFailure } from './ScreenFailure';

interface ContainedProps {
  children: ReactNode;
  /** It floats over a screen, or faces the customer: its failure is told in a notice. */
  overlay?: boolean;
}

/** An exception while the content is drawn takes down the content alone. A retry draws it afresh. */
export class Contained extends Component<ContainedProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  private readonly retry = () => this.setState({ failed: false });

  override componentDidCatch() {
    if (!this.props.overlay) return;
    const notice = { title: 'Something could not be shown', message: 'Press here to try again.' };
    showNotices([{ ...notice, kind: 'error', size: 'large', onPress: this.retry }]);
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return this.props.overlay ? null : <ScreenFailure onRetry={this.retry} />;
  }
}
