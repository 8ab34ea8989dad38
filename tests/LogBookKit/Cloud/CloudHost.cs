using Microsoft.AspNetCore.Routing;

namespace Corvane.TestKit;

/// <summary>One service of the cloud, such as its functions, with addresses of its own. The <see cref="LocalCloud"/> finds each class.</summary>
public abstract class CloudHost
{
    public abstract void Map(IEndpointRouteBuilder routes, LocalCloud cloud);
}
